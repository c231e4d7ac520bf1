import { addBillKinds, billDetails, billSources } from '@/server/engines/bills'
import { conversions } from './conversion'
import { BAD_DEBT, PAYABLE, RECEIVABLE } from './kinds'
import { relatedDebts } from './related'

export default [
  addBillKinds(RECEIVABLE, PAYABLE, BAD_DEBT),
  billSources.add(...conversions),
  billDetails.add(relatedDebts),
]
