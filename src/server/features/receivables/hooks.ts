import { addBillKinds, billDetails, billSources } from '@/server/engines/bills'
import { conversions } from './conversion'
import { BAD_DEBT, PAYABLE, RECEIVABLE } from './kinds'
import { listRegistrations } from './lists/registrations'
import { relatedDebts } from './related'

export default [
  ...listRegistrations,
  addBillKinds(RECEIVABLE, PAYABLE, BAD_DEBT),
  billSources.add(...conversions),
  billDetails.add(relatedDebts),
]
