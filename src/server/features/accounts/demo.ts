import { VISIBILITY } from '@/domain/master-data'
import { FinanceServiceUrl } from '@/domain/services'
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

export default [
  demoStep('master data', async ({ owner }) => {
    for (const account of ACCOUNTS) await owner.ok(FinanceServiceUrl, { action: 'SavePayType', ...account })
  }),
]
