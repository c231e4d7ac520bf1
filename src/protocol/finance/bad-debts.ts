/** The record of a bad debt. It is audited and restored like any bill. */
import { z } from 'zod'
import { FinanceServiceUrl } from '@/domain/services'
import type { AllocatedRow, BillInfo } from './bill-detail'
import { declareActions, reply, type Declared } from '../declare'
import { id } from '../fields'

export interface WrittenOffRow extends AllocatedRow {
  /** The kind of bad debt, in words. */
  bill_type_cn: string
}

interface BadDebtInfo extends BillInfo {
  /** The same as `relation_type`. */
  bad_type: number
  relation_cancellations: WrittenOffRow[]
}

const namedBadDebt = z.object({ badId: id('坏账编号') })

export const badDebtActions = declareActions(FinanceServiceUrl, {
  GetAccountBadInfo: { request: namedBadDebt, reply: reply<{ AccountBadInfo: BadDebtInfo }>() },
  DeleteAccountBad: { request: namedBadDebt, reply: reply() },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof badDebtActions> {}
}
