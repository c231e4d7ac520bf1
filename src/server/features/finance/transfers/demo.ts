import { FinanceServiceUrl } from '@/domain/services'
import { accounts } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const TRANSFERS = [
  { age: 82, from: '支付宝', to: '工商银行', amount: 20_000, remark: '网店货款提现' },
  { age: 60, from: '工商银行', to: '现金', amount: 3000, remark: '提取门店零钱' },
  { age: 40, from: '微信', to: '工商银行', amount: 30_000, fee: 30, remark: '展会收款提现' },
  { age: 24, from: '支付宝', to: '工商银行', amount: 25_000, remark: '网店货款提现' },
  { age: 13, from: '现金', to: '工商银行', amount: 8000, remark: '门店现金存入' },
  { age: 2, from: '微信', to: '工商银行', amount: 12_000, fee: 12, remark: '门店收款提现' },
]

export default [
  demoStep('documents', async ({ bookkeeper, idOf, daysAgo }) => {
    for (const { age, from, to, amount, fee, remark } of TRANSFERS) {
      await bookkeeper.ok(FinanceServiceUrl, {
        action: 'SavePayTypeTransfer',
        amount,
        charge_amount: fee,
        paytype_id: idOf(accounts, from),
        paytype_id2: idOf(accounts, to),
        date: daysAgo(age),
        remark,
      })
    }
  }),
]
