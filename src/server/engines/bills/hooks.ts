import { settingChanged } from '@/server/engines/settings'
import { rebookWaitingBills } from './rebook'

export default [settingChanged.add({ key: 'to_audit_balance_counted', run: rebookWaitingBills })]
