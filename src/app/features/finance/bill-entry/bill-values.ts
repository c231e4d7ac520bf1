/** The values that bill forms have in common: where they start, how a record fills them, how they are sent. */
import { getGlobalUserSetting } from '@/app/core/session'
import { subjectOf, type Subject } from '@/app/features/tools/pickers'
import { today } from '@/domain/dates'
import { DETAIL_TYPE, drilledTo, type DrillDown } from '@/domain/drill-down'
import { named, type Named } from '@/domain/master-data'
import { withoutUndefined } from '@/domain/records'
import { m_formatPayTypeName, isBlankOrZero } from '@/domain/values'
import type { BillRow } from '@/protocol/finance/bill-list'
import type { EntryKind } from './sides'

export interface BillValues {
  amount: string
  date: string
  account: Named | undefined
  subject: Subject | undefined
  handler: Named | undefined
  counterparty: Named | undefined
  project: Named | undefined
  department: Named | undefined
  remark: string
}

export function emptyValues(): BillValues {
  return {
    amount: '',
    date: '',
    account: undefined,
    subject: undefined,
    handler: undefined,
    counterparty: undefined,
    project: undefined,
    department: undefined,
    remark: '',
  }
}

/** The user's defaults. One whose record has lost its name is not applied. */
export function defaultValues(kind: EntryKind, setting = getGlobalUserSetting()): BillValues {
  if (!setting) return emptyValues()
  const usable = <Value extends Named>(value: Value | undefined) => (isBlankOrZero(value?.name) ? undefined : value)
  const subject = subjectOf({
    category_id: setting[`${kind}_category_id`],
    category_name: setting[`${kind}_category_name`],
    category_id2: setting[`${kind}_category_id2`],
    category_name2: setting[`${kind}_category_name2`],
  })
  return {
    ...emptyValues(),
    date: setting.is_date_today === 1 ? today() : '',
    account: usable(named(setting.paytype_id, setting.paytype_name)),
    subject: usable(subject),
    handler: usable(named(setting.sponsor_id, setting.sponsor_name)),
    project: usable(named(setting.project_id, setting.project_name)),
    department: usable(named(setting.department_id, setting.department_name)),
  }
}

/** The currency that a form starts in: that of the default account, if it starts with that. No fee comes with it. */
export function startingCurrency(account: Named | undefined) {
  const setting = getGlobalUserSetting()
  const held = account?.id === setting?.paytype_id ? setting : undefined
  return { currency_name: held?.paytype_currency_name ?? '', currency_symbol: held?.paytype_currency_symbol ?? '' }
}

/** The counterparty or project from whose page the form was opened. It goes before the user's default. */
export function presetValues(opener: DrillDown): Partial<BillValues> {
  return withoutUndefined({
    counterparty: drilledTo(DETAIL_TYPE.Counterparty, opener),
    project: drilledTo(DETAIL_TYPE.Project, opener),
  })
}

/** An account's name as the account picker gives it. */
export function withCurrency(name: string, currencyName: string | undefined): string {
  return currencyName ? `${name}(${currencyName})` : name
}

export function valuesOf(bill: BillRow): BillValues {
  return {
    amount: bill.amount,
    date: bill.date,
    account: named(bill.paytype_id, withCurrency(bill.paytype_name, bill.currency_name)),
    subject: subjectOf(bill),
    handler: named(bill.sponsor_id, bill.sponsor_name),
    counterparty: named(bill.payee_id, bill.payee_name),
    project: named(bill.project_id, bill.project_name),
    department: named(bill.department_id, bill.department_name),
    remark: bill.remark,
  }
}

/** All but the account, which not every bill has. */
export function fieldsOf(values: BillValues) {
  const { subject } = values
  return {
    ...fieldsWithoutSubject(values),
    category_id: subject?.id ?? 0,
    category_name: subject?.name ?? '',
    category_id2: subject?.child?.id ?? 0,
    category_name2: subject?.child?.name ?? '',
  }
}

/** For the kinds of bill whose category is fixed. */
export function fieldsWithoutSubject({ amount, date, handler, counterparty, project, department, remark }: BillValues) {
  return {
    amount,
    date,
    sponsor_id: handler?.id ?? 0,
    sponsor_name: handler?.name ?? '',
    payee_id: counterparty?.id ?? 0,
    payee_name: counterparty?.name ?? '',
    project_id: project?.id ?? 0,
    project_name: project?.name ?? '',
    department_id: department?.id ?? 0,
    department_name: department?.name ?? '',
    remark,
  }
}

export function accountFields(account: Named | undefined, currencyName?: string) {
  return { paytype_id: account?.id ?? 0, paytype_name: m_formatPayTypeName(account?.name ?? '', currencyName) }
}
