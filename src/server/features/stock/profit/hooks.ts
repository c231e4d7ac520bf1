import { billSaved, billSources } from '@/server/engines/bills'
import { subjectRefiled } from '@/server/engines/merging'
import { orderConcluded, orderRevoked } from '@/server/engines/orders'
import { dropProposedLines, proposeLines, refileCommission } from './commission-lines'
import { linkNewBill, SALE_AS_SOURCE } from './linked-bills'

export default [
  billSources.add(...SALE_AS_SOURCE),
  billSaved.add(linkNewBill),
  orderConcluded.add(proposeLines),
  orderRevoked.add(dropProposedLines),
  subjectRefiled.add(refileCommission),
]
