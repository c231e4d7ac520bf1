import { z } from 'zod'
import type { Money } from '@/domain/money'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from './declare'
import { paging } from './fields'
import { searchFields } from './master-data'

export interface PettyCashHolder {
  employee_id: number
  employee_name: string
  torepaid_amount: Money
}

export const pettyCashActions = declareActions(FinanceServiceUrl, {
  /** Everyone who has drawn petty cash; for a picker, only those who still hold some. */
  GetPettyCashEmployeeList: {
    request: z.object({ ...paging, ...searchFields }),
    reply: reply<{ EmployeeList: PettyCashHolder[] }>(),
  },
})

declare module './declare' {
  interface FinanceService extends Declared<typeof pettyCashActions> {}
}
