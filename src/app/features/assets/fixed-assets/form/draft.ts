/** What the asset form holds, and the figures that follow from it for the whole registration. */
import { STRAIGHT_LINE } from '@/domain/assets'
import type { DepreciationState } from '@/domain/depreciation'
import { named, type Named } from '@/domain/master-data'
import { decimal, toCents } from '@/domain/money'
import type { AssetRow } from '@/protocol/assets/assets'

const none = (): Named | undefined => undefined

export function newDraft() {
  return {
    asset_name: '',
    specific: '',
    quantity: '1',
    /** Of one unit. */
    original_value: '',
    category: none(),
    department: none(),
    sn_type: 'auto',
    /** The number of a single unit, and those of several. */
    asset_no: '',
    numbers: new Array<string>(),
    remark: '',
    is_depreciation: 0,
    residual_value_rate: '0',
    estimate_month: '',
    begin_depreciated_month: '0',
    /** Of all the units together. It is proposed until it has been typed, or loaded. */
    begin_depreciated_amount: '',
    isOpeningFixed: false,
    subject: none(),
    begin_date: '',
    account_period: '',
  }
}

export type AssetDraft = ReturnType<typeof newDraft>

export function draftOf(asset: AssetRow): Partial<AssetDraft> {
  return {
    ...asset,
    quantity: '1',
    sn_type: 'manual',
    category: named(asset.category_id, asset.category_name),
    department: named(asset.department_id, asset.department_name),
    estimate_month: String(asset.estimate_month || ''),
    begin_depreciated_month: String(asset.begin_depreciated_month),
    isOpeningFixed: true,
    subject: named(asset.depreciation_type_id, asset.depreciation_type_name),
  }
}

export const isSeveral = (draft: AssetDraft) => Number(draft.quantity) > 1

/** How a registration is to be numbered. */
export function unitFields(draft: AssetDraft) {
  const { quantity, sn_type, numbers, asset_no } = draft
  const serial_sn = sn_type === 'manual' ? JSON.stringify(isSeveral(draft) ? numbers : [asset_no]) : undefined
  return { num: quantity, sn_type, serial_sn }
}

/** The depreciation settings are sent whether it is on or off. */
export function assetFields(draft: AssetDraft) {
  return {
    asset_name: draft.asset_name,
    specific: draft.specific,
    quantity: 1,
    original_value: draft.original_value,
    category_id: draft.category?.id ?? '',
    category_name: draft.category?.name,
    department_id: draft.department?.id ?? '',
    remark: draft.remark,
    is_depreciation: draft.is_depreciation,
    depreciation_type: STRAIGHT_LINE,
    residual_value_rate: draft.residual_value_rate,
    estimate_month: draft.estimate_month,
    begin_date: draft.begin_date,
    account_period: draft.account_period,
    begin_depreciated_month: draft.begin_depreciated_month,
    begin_depreciated_amount: draft.begin_depreciated_amount,
    depreciation_type_id: draft.subject?.id ?? '',
  }
}

export function termsOf(draft: AssetDraft): DepreciationState {
  return {
    value: toCents(decimal(draft.original_value).times(decimal(draft.quantity))),
    residualRate: draft.residual_value_rate,
    months: Number(draft.estimate_month),
    openingMonths: Number(draft.begin_depreciated_month),
    openingAmount: toCents(draft.begin_depreciated_amount),
    postedMonths: 0,
    postedAmount: 0,
  }
}
