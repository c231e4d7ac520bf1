/** The recycle bin is listed by `GetBillList` and a bill comes back by `RestoreBill`; only emptying is its own. */
import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'

export const recycleBinActions = declareActions(FinanceServiceUrl, {
  ClearFinanceFlowRecyclebin: { request: z.object({}), reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof recycleBinActions> {}
}
