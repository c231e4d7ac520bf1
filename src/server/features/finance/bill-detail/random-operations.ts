import { VERDICT } from '@/domain/audit'
import { AUDIT_STATUS } from '@/domain/codes'
import { FinanceServiceUrl } from '@/domain/services'
import type { Bill } from '@/server/db/tables/bills'
import type { RandomOperation, RandomOperations } from '@/server/testing/random-operation'

const on =
  (fits: (bill: Bill) => boolean, action: string, fields = {}): RandomOperation =>
  ({ owner }, dice) => {
    const bill = dice.bill(fits)
    return bill && owner.send(FinanceServiceUrl, { action, bill_id: bill.id, audit_type: bill.flowType, ...fields })
  }

const isWaiting = ({ status }: Bill) => status === AUDIT_STATUS.Pending
const isDecided = ({ status }: Bill) => status === AUDIT_STATUS.Approved || status === AUDIT_STATUS.Rejected

export default {
  operations: {
    delete: on(({ deletedAt }) => deletedAt === null, 'DeleteBill'),
    restore: on(({ deletedAt }) => deletedAt !== null, 'RestoreBill'),
    pass: on(isWaiting, 'AuditBill', { auditType: VERDICT.Pass }),
    reject: on(isWaiting, 'AuditBill', { auditType: VERDICT.Reject }),
    revoke: on(isDecided, 'AuditRevoke'),
    changeStatus: on(isDecided, 'BillChangeStatus'),
  },
} satisfies RandomOperations
