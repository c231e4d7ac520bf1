/** Saving an advance, a refund of one or a use of one: `add_type` says which. */
import { FinanceServiceUrl } from '@/domain/services'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import { blankable, integer, money } from '../fields'
import { writeOffFields } from './write-offs'

const saveAdvance = {
  request: withCustomFields({
    ...writeOffFields,
    /** An account, or the id of `OPENING_BALANCE`. */
    paytype_id: blankable(integer('支付账户')),
    interest: blankable(money('利息')).optional(),
  }),
  reply: reply<{ bill_id: number }>(),
}
export type SaveAdvanceRequest = ParsedRequestOf<typeof saveAdvance>

export const advanceEntryActions = declareActions(FinanceServiceUrl, {
  SavePreReceivable: saveAdvance,
  SavePrePayable: saveAdvance,
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof advanceEntryActions> {}
}
