import { reimbursementActions as actions } from '@/protocol/finance/reimbursements'
import { decideAudit, restartAudit, revokeAudit } from '@/server/engines/audit'
import { headFor, saveBill } from '@/server/engines/bills'
import { action } from '@/server/http/action'
import { claimInfo, deleteClaim, getClaim, getClaimToView } from './claim'
import { reimbursementDraft } from './draft'
import { claimantPage, claimPage, claimTotals, countClaimants, selectByClaimant, selectClaims } from './lists'

export const getReimbursementList = action(actions.GetReimbursementList, {
  right: 'by record',
  run(caller, request) {
    const where = selectClaims(caller, request)
    return { reimbursementList: claimPage(caller.book, where, request), ...claimTotals(caller.book, where) }
  },
})

export const getReimbursementEmployeeList = action(actions.GetReimbursementEmployeeList, {
  right: 'by record',
  run(caller, request) {
    const where = selectByClaimant(caller, request.keyword)
    return { EmployeeList: claimantPage(caller.book, where, request), RecordCount: countClaimants(caller.book, where) }
  },
})

export const getReimbursementInfo = action(actions.GetReimbursementInfo, {
  right: 'by record',
  run: (caller, { reimbursementId }) => ({
    reimbursementInfo: claimInfo(caller, getClaimToView(caller, reimbursementId)),
  }),
})

export const saveReimbursement = action(actions.SaveReimbursement, {
  right: ({ reimbursementId }) => ['reimbursement_list', reimbursementId ? 'edit' : 'add'],
  run(caller, form) {
    const stored = form.reimbursementId ? getClaim(caller, form.reimbursementId) : undefined
    return { reimbursementId: saveBill(caller, reimbursementDraft(form, stored), form).id }
  },
})

export const deleteReimbursement = action(actions.DeleteReimbursement, {
  right: ['reimbursement_list', 'delete'],
  run: (caller, { reimbursementId }) => deleteClaim(caller, getClaim(caller, reimbursementId)),
})

export const auditReimbursement = action(actions.AuditReimbursement, {
  right: 'by record',
  run(caller, { reimbursementId, ...decision }) {
    decideAudit(caller, headFor(caller, getClaim(caller, reimbursementId), 'audit').id, decision)
  },
})

export const revokeReimbursementAudit = action(actions.AuditRevokeReimbursement, {
  right: 'by record',
  run: (caller, { reimbursementId }) => revokeAudit(caller, getClaim(caller, reimbursementId).id),
})

export const changeReimbursementStatus = action(actions.ReimbursementChangeStatus, {
  right: ['reimbursement_list', 'changestatus'],
  run(caller, { reimbursementId }) {
    restartAudit(caller, headFor(caller, getClaim(caller, reimbursementId), 'change_status').id)
  },
})
