import { FinanceServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Before anything that the demo books or that a visitor is likely to try. */
const LONG_AGO = '2020-01-01'

export default [
  demoStep('finish', async ({ bookkeeper }) => {
    await bookkeeper.ok(FinanceServiceUrl, { action: 'SaveAccountSealDate', date: LONG_AGO, remark: '往年账目已结清' })
  }),
]
