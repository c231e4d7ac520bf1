import { UserServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Amount, date and counterparty, ready for when the duplicate check is switched on. */
const DUPLICATE_CRITERIA = '[0,1,2]'

export default [
  demoStep('setup', async ({ owner }) => {
    await owner.ok(UserServiceUrl, { action: 'SaveBookSetting', duplicate_bill_judgment: DUPLICATE_CRITERIA })
  }),
]
