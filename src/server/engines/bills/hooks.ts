import { bills } from '@/server/db/tables/bills'
import { guardedDocuments } from '@/server/engines/documents'
import { recordGuards } from '@/server/engines/record-access'
import { settingChanged } from '@/server/engines/settings'
import { accessToBill } from './access'
import { billClearing } from './clearing'
import { rebookWaitingBills } from './rebook'

export default [
  recordGuards.add(accessToBill),
  guardedDocuments.add({ table: bills }),
  settingChanged.add({ key: 'to_audit_balance_counted', run: rebookWaitingBills }),
  billClearing,
]
