import { INITIAL_BALANCE_CHANGE, VISIBILITY } from '@/domain/master-data'
import { FinanceServiceUrl } from '@/domain/services'
import { accounts } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const ACCOUNTS = [
  {
    paytype_name: '工商银行',
    sort_id: 1,
    bank: '工商银行杭州城西支行',
    bank_account: '杭州青禾商贸有限公司',
    account_name: '1202020409900012345',
  },
  { paytype_name: '微信', sort_id: 2 },
  { paytype_name: '支付宝', sort_id: 3 },
  { paytype_name: '旧对公账户', status: VISIBILITY.hidden },
]

const OPENED_DAYS_AGO = 180
const INITIAL_BALANCES = { 工商银行: 386_000, 微信: 12_600, 支付宝: 18_400, 现金: 5000 }

export default [
  demoStep('lists', async ({ owner }) => {
    for (const account of ACCOUNTS) await owner.ok(FinanceServiceUrl, { action: 'SavePayType', ...account })
    const { paytype_id } = await owner.ok(FinanceServiceUrl, { action: 'SavePayType', paytype_name: '误建账户' })
    await owner.ok(FinanceServiceUrl, { action: 'DeletePayType', id: paytype_id })
  }),
  demoStep('setup', async ({ owner, idOf, daysAgo }) => {
    for (const [name, amount] of Object.entries(INITIAL_BALANCES)) {
      const change = { paytype_id: idOf(accounts, name), op_type: INITIAL_BALANCE_CHANGE.raise, amount }
      await owner.ok(FinanceServiceUrl, { action: 'SavePayTypeBalance', ...change, date: daysAgo(OPENED_DAYS_AGO) })
    }
  }),
]
