import { ATTACHMENT_KIND } from '@/domain/attachments'
import { counterparties } from '@/server/db/tables/master-data'
import { attachmentGuards, moveAttachments } from '@/server/engines/attachments'
import { moveAuditsToCounterparty } from '@/server/engines/audit'
import { clearsTable, copiesRecords } from '@/server/engines/book-data'
import { counterpartyMerging } from '@/server/engines/merging'
import { mergeItemChanges } from '@/server/engines/open-items'
import { counterpartyScope } from './counterparties'

export default [
  attachmentGuards.add({ kind: ATTACHMENT_KIND.Counterparty, table: counterparties, visible: counterpartyScope }),
  counterpartyMerging.add(moveAuditsToCounterparty, moveAttachments, mergeItemChanges),
  clearsTable('records', '往来单位', counterparties),
  copiesRecords({
    module: '往来单位',
    right: 'customer_list',
    table: counterparties,
    twin: 'counterparty',
    identity: counterparties.name,
    where: counterpartyScope,
  }),
]
