/** The register of fixed assets: one record for each unit, its handovers, its disposal and its log. */
import { z } from 'zod'
import {
  ALL_VALUES,
  ASSET_LOG_TYPE,
  ASSET_STATUS,
  DISPOSAL_TYPE,
  HANDOVERS,
  MAX_ASSET_REMARK,
  MAX_ASSET_TEXT,
  STRAIGHT_LINE,
  type AssetLogType,
  type AssetStatus,
} from '@/domain/assets'
import { decimal, type Money } from '@/domain/money'
import { keysOf } from '@/domain/records'
import { AssetServiceUrl } from '@/domain/services'
import { attachmentFields, type Attachment } from '../company/attachments'
import type { ActionList } from '../company/audit'
import { declareActions, reply, type Declared } from '../declare'
import {
  blankable,
  date,
  decimalText,
  flag,
  id,
  idList,
  integer,
  json,
  longText,
  money,
  oneOf,
  optionalId,
  paging,
  requiredText,
  text,
} from '../fields'
import { shownName } from '../finance/bill-form'
import type { BillRow } from '../finance/bill-list'

export const MAX_UNITS = 1000
const MAX_MONTHS = 99_999
const RATE_PLACES = 4

/** What names an asset wherever one is listed. */
export interface AssetNames {
  asset_name: string
  asset_no: string
  specific: string
  category_name: string
}

export interface AssetRow extends AssetNames {
  id: number
  quantity: 1
  status: AssetStatus
  category_id: number
  department_id: number
  department_name: string
  /** Who holds it. */
  employee_id: number
  employee_name: string
  remark: string
  original_value: Money
  is_depreciation: 0 | 1
  depreciation_type: typeof STRAIGHT_LINE
  residual_value_rate: string
  estimate_month: number
  begin_date: string
  account_period: string
  begin_depreciated_month: number
  begin_depreciated_amount: Money
  depreciation_type_id: number
  depreciation_type_name: string
  /** These two include what was depreciated before the asset was entered. */
  depreciated_month: number
  depreciation_amount: Money
  depreciation_amount_month: Money
  net_assets: Money
  net_residual_value: Money
  /** Who entered it. */
  user_name: string
  add_time: string
}

export type AssetOperation = 'edit' | 'delete' | 'disposal' | keyof typeof HANDOVERS

export interface AssetInfo extends AssetRow {
  attach_list: Attachment[]
  action_list: ActionList<AssetOperation>
  /** The bills of its disposal. */
  relation_income?: BillRow
  relation_receivable?: BillRow
}

export interface AssetLogEntry extends AssetNames {
  id: number
  log_type: AssetLogType
  content: string
  add_time: string
  attach_list: Attachment[]
}

export interface AssetTotals {
  total_original_value: Money
  total_depreciation_amount: Money
  total_net_assets: Money
}

const isAll = (value: number | null) => String(value) === ALL_VALUES

/** Gives null for "all". */
const idFilter = (label: string) => optionalId(label).transform((value) => (isAll(value) ? null : value))

/** Comma-joined codes; gives null for "all". */
function codesFilter<Code extends number>(codes: Record<string, Code>, label: string) {
  return idList(label)
    .transform((values) => (values.length === 0 || values.some(isAll) ? null : values))
    .pipe(z.array(z.literal(Object.values(codes), { error: `${label}不正确` })).nullable())
    .transform((values) => values && [...new Set(values)])
}

/** What every list of the area can be narrowed by. */
export const assetSearch = { ...paging, keyword: text('关键词', 100), category_id: idFilter('资产类别') }
export const dateSearch = { start_time: blankable(date('开始时间')), end_time: blankable(date('结束时间')) }

const amount = (label: string) =>
  blankable(money(label))
    .transform((cents) => cents ?? 0)
    .refine((cents) => cents >= 0, { error: `${label}不能小于0` })

const months = (label: string) =>
  blankable(decimalText(label))
    .transform(Number)
    .refine((count) => Number.isInteger(count) && count >= 0 && count <= MAX_MONTHS, {
      error: `${label}须为0到${MAX_MONTHS}的整数`,
    })

const residualRate = decimalText('残值率')
  .refine((rate) => decimal(rate).gte(0) && decimal(rate).lte(100), { error: '残值率须在0到100之间' })
  .refine((rate) => decimal(rate).round(RATE_PLACES).eq(rate), { error: `残值率最多${RATE_PLACES}位小数` })

const assetForm = z.object({
  /** An edit names its asset, and keeps its number if this one is empty. */
  assetId: optionalId('资产'),
  asset_no: text('资产编号', MAX_ASSET_TEXT),
  /** A registration says how many units it makes, and how they are numbered. */
  num: blankable(decimalText('数量')).transform(Number),
  sn_type: blankable(oneOf(['auto', 'manual'], '编号方式')),
  serial_sn: blankable(
    json(z.array(requiredText('资产编号', MAX_ASSET_TEXT), { error: '资产编号不正确' }), '资产编号'),
  ),
  asset_name: requiredText('资产名称', MAX_ASSET_TEXT),
  specific: text('规格型号', MAX_ASSET_TEXT),
  quantity: blankable(integer('数量', { min: 1, max: 1 })),
  /** Of one unit. */
  original_value: amount('资产原值'),
  category_id: id('资产类别'),
  category_name: shownName,
  department_id: optionalId('部门'),
  remark: text('详细事项', MAX_ASSET_REMARK),
  ...attachmentFields,
  is_depreciation: flag('折旧设置'),
  depreciation_type: blankable(oneOf([STRAIGHT_LINE], '折旧方式')),
  residual_value_rate: blankable(residualRate),
  estimate_month: months('预期使用月数'),
  begin_date: blankable(date('开始使用日期')),
  account_period: blankable(date('录入账期')),
  begin_depreciated_month: months('已折旧月数'),
  /** Of all the units together. */
  begin_depreciated_amount: amount('期初累计折旧'),
  depreciation_type_id: optionalId('折旧分类'),
})
export type AssetForm = z.output<typeof assetForm>

const disposalForm = z.object({
  id: id('资产'),
  disposal_amount: amount('处置金额'),
  pay_amount: amount('本次实收'),
  ...attachmentFields,
  bill_date: date('账单日期'),
  payee_id: optionalId('来往单位'),
  payee_name: shownName,
  /** The income subject, and its second level if one was chosen. */
  category_id_arr: json(z.tuple([id('收入科目'), id('收入科目').optional()], { error: '收入科目不正确' }), '收入科目'),
  paytype_id: id('收款账户'),
  sponsor_id: id('经手人'),
  account_period: blankable(date('账期')),
  disposal_type: blankable(oneOf(Object.values(DISPOSAL_TYPE), '处置类型')),
  is_charge: flag('手续费'),
  charge_amount: amount('手续费'),
  remark: longText(),
})
export type DisposalForm = z.output<typeof disposalForm>

const namedAsset = z.object({ assetId: id('资产') })

/** Each entry of the log comes with all its files. */
export const MAX_LOG_PAGE = 100

export const assetActions = declareActions(AssetServiceUrl, {
  /** An asset whose number is the keyword comes first, so that a scanned label opens its own asset. */
  GetAssetList: {
    request: z.object({
      ...assetSearch,
      ...dateSearch,
      status: codesFilter(ASSET_STATUS, '资产状态'),
      employee_id: idFilter('管理人'),
    }),
    reply: reply<{ AssetList: AssetRow[]; RecordCount: number } & AssetTotals>(),
  },
  GetAssetInfo: { request: namedAsset, reply: reply<{ AssetInfo: AssetInfo }>() },
  SaveAsset: { request: assetForm, reply: reply<{ assetIds: number[] }>() },
  DeleteAsset: { request: namedAsset, reply: reply() },
  AssetReceive: {
    request: z.object({
      id: id('资产'),
      type: oneOf(keysOf(HANDOVERS), '操作类型'),
      employee_id: optionalId('领用人'),
      /** The holder that the form of a return showed. */
      holder_id: blankable(integer('退还人')),
      action_time: date(),
      remark: text('备注', MAX_ASSET_REMARK),
      ...attachmentFields,
    }),
    reply: reply(),
  },
  AssetDisposal: { request: disposalForm, reply: reply() },
  GetAssetLog: {
    request: z.object({
      ...assetSearch,
      pageSize: blankable(integer('每页条数', { min: 1, max: MAX_LOG_PAGE })),
      ...dateSearch,
      asset_id: optionalId('资产'),
      log_type: codesFilter(ASSET_LOG_TYPE, '日志类型'),
    }),
    reply: reply<{ LogList: AssetLogEntry[]; RecordCount: number }>(),
  },
})

declare module '../declare' {
  interface AssetService extends Declared<typeof assetActions> {}
}
