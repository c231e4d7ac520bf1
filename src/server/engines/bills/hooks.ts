import { recordGuards } from '@/server/engines/record-access'
import { settingChanged } from '@/server/engines/settings'
import { accessToBill } from './access'
import { billClearing } from './clearing'
import { rebookWaitingBills } from './rebook'

export default [
  recordGuards.add(accessToBill),
  settingChanged.add({ key: 'to_audit_balance_counted', run: rebookWaitingBills }),
  billClearing,
]
