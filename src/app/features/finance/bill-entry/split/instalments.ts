/** What the split form leaves in storage for the apportionment page, and what that page makes of it. */
import { instalmentDates } from '@/domain/dates'
import { instalmentAmounts, MAX_INSTALMENTS } from '@/domain/instalments'
import { parseDecimal } from '@/domain/money'
import type { AttachmentParams } from '@/protocol/company/attachments'
import type { CustomFieldParams } from '@/protocol/company/custom-fields'
import type { accountFields, fieldsOf } from '../bill-values'

export const PERIODS = [
  { value: 1, label: '月', step: 'month' },
  { value: 2, label: '周', step: 'week' },
  { value: 3, label: '季度', step: 'quarter' },
  { value: 4, label: '年', step: 'year' },
] as const

export const periodOf = (value: number) => PERIODS.find((period) => period.value === Number(value))

export interface DivideBaseData
  extends Omit<ReturnType<typeof fieldsOf>, 'amount'>, ReturnType<typeof accountFields>, AttachmentParams {
  money: string
  dividePeriodValue: number
  dividePeriodName: string
  dividePeriodNum: number
  is_need_invoice: number
  invoice_data: string
  attributeFormData: { key: string; value: string }[]
}

declare module '@/app/platform/storage' {
  interface Stored {
    divideBaseData: DivideBaseData | ''
  }
}

declare module '@/app/platform/events' {
  interface Events {
    /** Tells the split form what has been saved. */
    billSplit: DivideBaseData
  }
}

export interface Instalment {
  date: string
  money: string
}

/** None for a record that is not whole, such as one that an older version left behind. */
export function instalmentsOf({
  money,
  date,
  dividePeriodValue,
  dividePeriodNum,
  attributeFormData,
}: DivideBaseData): Instalment[] {
  const period = periodOf(dividePeriodValue)
  const count = Number(dividePeriodNum)
  const isCount = Number.isInteger(count) && count > 0 && count <= MAX_INSTALMENTS
  if (!period || !isCount || !parseDecimal(money) || !date || !Array.isArray(attributeFormData)) return []

  const amounts = instalmentAmounts(money, count)
  return instalmentDates(date, count, period.step).map((day, index) => ({ date: day, money: String(amounts[index]) }))
}

export function splitRequest(base: DivideBaseData, instalments: readonly Instalment[]) {
  const {
    money,
    dividePeriodNum,
    attributeFormData,
    date: _,
    dividePeriodValue: _kind,
    dividePeriodName: _name,
    ...shared
  } = base
  const periods = instalments.map(({ date, money: amount }, index) => ({
    date,
    amount,
    remark: `${money}元${dividePeriodNum}期分摊,第${index + 1}期。${base.remark}`,
  }))
  const customFields: CustomFieldParams = Object.fromEntries(attributeFormData.map(({ key, value }) => [key, value]))
  return { amount: money, ...shared, ...customFields, divide_list: JSON.stringify(periods) }
}
