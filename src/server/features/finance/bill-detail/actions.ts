/** Opening a bill of any kind, and the operations that all kinds share. The bill's kind tells the right. */
import { billDetailActions } from '@/protocol/finance/bill-detail'
import { decideAudit, restartAudit } from '@/server/engines/audit'
import { billInfo, deleteBill, getBill, headFor, restoreBill } from '@/server/engines/bills'
import { action } from '@/server/http/action'

export const getBillInfo = action(billDetailActions.GetBillInfo, {
  right: 'by record',
  run: (caller, { bill_id, flow_type }) => ({ info: billInfo(caller, getBill(caller, bill_id, flow_type)) }),
})

export const moveToRecycleBin = action(billDetailActions.DeleteBill, {
  right: 'by record',
  run: (caller, { bill_id, flow_type }) => deleteBill(caller, getBill(caller, bill_id, flow_type)),
})

export const restoreFromRecycleBin = action(billDetailActions.RestoreBill, {
  right: 'by record',
  run: (caller, { bill_id, flow_type }) => restoreBill(caller, getBill(caller, bill_id, flow_type)),
})

export const auditBill = action(billDetailActions.AuditBill, {
  right: 'by record',
  run(caller, { bill_id, flow_type, ...decision }) {
    decideAudit(caller, headFor(caller, getBill(caller, bill_id, flow_type), 'audit').id, decision)
  },
})

export const changeBillStatus = action(billDetailActions.BillChangeStatus, {
  right: 'by record',
  run(caller, { bill_id, flow_type }) {
    restartAudit(caller, headFor(caller, getBill(caller, bill_id, flow_type), 'change_status').id)
  },
})
