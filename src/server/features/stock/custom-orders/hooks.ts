import { pictureColumns } from '@/server/engines/attachments'
import { auditKinds } from '@/server/engines/audit'
import { billDetails } from '@/server/engines/bills'
import { addDocumentKinds } from '@/server/engines/documents'
import { stockDocumentKinds } from '@/server/engines/stock'
import { CUSTOM_ORDER_AUDIT } from './audit'
import { orderOfBill } from './info'
import { KINDS } from './kinds'
import { clearOrders } from './life-cycle'
import { customOrderPictures, customOrders } from './tables'

export default [
  addDocumentKinds(...Object.values(KINDS)),
  auditKinds.add(CUSTOM_ORDER_AUDIT),
  billDetails.add(orderOfBill),
  pictureColumns.add({ table: customOrderPictures, column: customOrderPictures.storedName }),
  stockDocumentKinds.add({ tables: [customOrders], clear: clearOrders }),
]
