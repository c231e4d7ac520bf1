/** The records among a user's defaults: as the picker rows hold them, and as they are sent. */
import { defaultValues } from '@/app/features/finance/bill-entry'
import { pickKeys } from '@/domain/records'
import type { UserSetting } from '@/domain/settings'

export function recordsIn(setting: UserSetting) {
  const onIncome = defaultValues('income', setting)
  return {
    ...pickKeys(onIncome, ['account', 'handler', 'project', 'department']),
    income: onIncome.subject,
    expenditure: defaultValues('expenditure', setting).subject,
  }
}

export function recordFields({
  income,
  expenditure,
  account,
  handler,
  project,
  department,
}: ReturnType<typeof recordsIn>) {
  return {
    income_category_id: income?.id ?? 0,
    income_category_name: income?.name ?? '',
    income_category_id2: income?.child?.id ?? 0,
    income_category_name2: income?.child?.name ?? '',
    expenditure_category_id: expenditure?.id ?? 0,
    expenditure_category_name: expenditure?.name ?? '',
    expenditure_category_id2: expenditure?.child?.id ?? 0,
    expenditure_category_name2: expenditure?.child?.name ?? '',
    paytype_id: account?.id ?? 0,
    paytype_name: account?.name ?? '',
    sponsor_id: handler?.id ?? '',
    sponsor_name: handler?.name ?? '',
    project_id: project?.id ?? '',
    project_name: project?.name ?? '',
    department_id: department?.id ?? '',
    department_name: department?.name ?? '',
    stock_income_category_id: 0,
    stock_income_category_id2: 0,
    stock_expenditure_category_id: 0,
    stock_expenditure_category_id2: 0,
  }
}
