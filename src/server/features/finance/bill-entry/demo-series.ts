/** Bills of several lines, and amounts that are spread over months. */
import { VERDICT } from '@/domain/audit'
import { instalmentDates } from '@/domain/dates'
import { instalmentAmounts } from '@/domain/instalments'
import { sumMoney } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { accounts, categories, counterparties } from '@/server/db/tables/master-data'
import type { Demo } from '@/server/demo'

const MONTHS = 3

export async function bookInLines({ bookkeeper, idOf, daysAgo }: Demo) {
  const line = (amount: number, account: string, subject: string, remark: string) => ({
    amount,
    remark,
    paytype_id: idOf(accounts, account),
    category_id: idOf(categories, subject),
  })
  const book = (action: 'SaveIncome' | 'SaveExpenditure', remark: string, lines: { amount: number }[]) =>
    bookkeeper.ok(FinanceServiceUrl, {
      action,
      remark,
      amount: sumMoney(lines.map(({ amount }) => amount)),
      date: daysAgo(3),
      sponsor_id: bookkeeper.employeeId,
      multi_accounting_list: JSON.stringify(lines),
    })

  const retail = { category_id2: idOf(categories, '门店零售') }
  await book('SaveIncome', '周末市集收款', [
    { ...line(2860, '微信', '销售收入', '扫码收款'), ...retail },
    { ...line(640.5, '现金', '销售收入', '现金收款'), ...retail },
  ])
  await book('SaveExpenditure', '周末市集费用', [
    line(600, '工商银行', '推广费', '摊位费'),
    line(180, '现金', '物流运费', '货车往返'),
  ])
}

export async function bookInInstalments({ owner, bookkeeper, idOf, daysAgo }: Demo) {
  function series(amount: number, remark: string) {
    const amounts = instalmentAmounts(amount, MONTHS)
    const periods = instalmentDates(daysAgo(75), MONTHS, 'month').map((date, index) => ({
      date,
      amount: amounts[index],
      remark: `${amount}元${MONTHS}期分摊,第${index + 1}期。${remark}`,
    }))
    const payment = { paytype_id: idOf(accounts, '工商银行'), sponsor_id: bookkeeper.employeeId }
    return { amount, remark, ...payment, divide_list: JSON.stringify(periods) }
  }

  await bookkeeper.ok(FinanceServiceUrl, {
    action: 'SaveDivideIncome',
    ...series(10_000, '大堂茶歇季度包供'),
    category_id: idOf(categories, '销售收入'),
    category_id2: idOf(categories, '批发'),
    payee_id: idOf(counterparties, '杭州云栖酒店'),
  })
  const { bill_ids } = await bookkeeper.ok(FinanceServiceUrl, {
    action: 'SaveDivideExpenditure',
    ...series(3600, '电梯广告一季'),
    category_id: idOf(categories, '推广费'),
  })
  for (const bill_id of bill_ids)
    await owner.ok(FinanceServiceUrl, { action: 'AuditBill', bill_id, auditType: VERDICT.Pass })
}
