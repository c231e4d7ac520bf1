import { INVESTMENT_CATEGORY } from '@/domain/bills'
import { FinanceServiceUrl } from '@/domain/services'
import { accounts, categories } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const { Investment, Withdrawal } = INVESTMENT_CATEGORY

/** Those without a category are dividends. */
const CAPITAL = [
  { age: 150, shareholder: '林远舟', category_id: Investment, amount: 120_000, remark: '门店扩建增资' },
  { age: 148, shareholder: '许清和', category_id: Investment, amount: 80_000, remark: '门店扩建增资' },
  { age: 58, shareholder: '许清和', category_id: Withdrawal, amount: 20_000, charge_amount: 10, remark: '部分撤资' },
  { age: 18, shareholder: '林远舟', amount: 12_000, remark: '季度分红' },
  { age: 18, shareholder: '许清和', amount: 6000, remark: '季度分红' },
]

export default [
  demoStep('documents', async ({ owner, idOf, daysAgo }) => {
    for (const { age, shareholder, category_id, ...rest } of CAPITAL) {
      const sponsor_id = idOf(categories, shareholder)
      const bill = { ...rest, sponsor_id, date: daysAgo(age), paytype_id: idOf(accounts, '工商银行') }
      if (category_id) await owner.ok(FinanceServiceUrl, { action: 'SaveInvestment', ...bill, category_id })
      else await owner.ok(FinanceServiceUrl, { action: 'SaveBonus', ...bill })
    }
  }),
]
