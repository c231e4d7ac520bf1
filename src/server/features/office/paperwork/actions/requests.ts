/** An approver needs no right: the request's own flow says who may see and decide it. */
import { REQUEST_LIST } from '@/domain/paperwork'
import { approvalActions } from '@/protocol/office/approvals'
import { refuse } from '@/server/db/refusal'
import { listRights } from '@/server/engines/access'
import { decideAudit, findAudited, restartAudit } from '@/server/engines/audit'
import { getDocument, viewDocument } from '@/server/engines/documents'
import { action } from '@/server/http/action'
import { addComment } from '../comments'
import { deleteEntry, fileEntry, REQUEST } from '../entries'
import { requestAudit, requestFor, requestInfo, requestPage, submitRequest } from '../requests'

export const getWorkflowInstanceList = action(approvalActions.GetWorkflowInstanceList, {
  right: ({ status_1 }) => (status_1 === REQUEST_LIST.Mine ? listRights(REQUEST.module) : 'none'),
  run: requestPage,
})

export const getWorkflowInstanceInfo = action(approvalActions.GetWorkflowInstanceInfo, {
  right: 'by record',
  run: (caller, { instance_id }) => ({
    WorkflowInstanceInfo: requestInfo(caller, viewDocument(caller, REQUEST, instance_id)),
  }),
})

export const saveWorkflowInstance = action(approvalActions.SaveWorkflowInstance, {
  right: ({ instance_id }) => [REQUEST.module, instance_id ? 'edit' : 'add'],
  run(caller, form) {
    const stored = form.instance_id ? requestFor(caller, form.instance_id, 'edit') : undefined
    const request = fileEntry(caller, REQUEST, stored, form)
    submitRequest(caller, request)
    return { instance_id: request.id }
  },
})

/** A batch is all or nothing. A request named twice is decided once, even if its next step is the caller's too. */
export const auditWorkflowInstance = action(approvalActions.AuditWorkflowInstance, {
  right: 'none',
  run(caller, { instance_id, instance_ids, revisions, ...decision }) {
    if (revisions.length > 0 && revisions.length !== instance_ids.length) refuse('单据版本不正确')
    const read = new Map(instance_ids.map((id, at) => [id, revisions[at] ?? null]))
    if (instance_id) read.set(instance_id, decision.revision)
    if (read.size === 0) refuse('请先选择审批单据')
    for (const [id, revision] of read) {
      decideAudit(caller, findAudited(caller, requestAudit.code, id).id, { ...decision, revision })
    }
  },
})

export const changeWorkflowInstanceStatus = action(approvalActions.ChangeWorkflowInstanceStatus, {
  right: [REQUEST.module, 'changestatus'],
  run: (caller, { instance_id }) => restartAudit(caller, getDocument(caller, REQUEST, instance_id).id),
})

export const deleteWorkflowInstance = action(approvalActions.DeleteWorkflowInstance, {
  right: [REQUEST.module, 'delete'],
  run: (caller, { instance_id }) => deleteEntry(caller, REQUEST, requestFor(caller, instance_id, 'delete')),
})

export const saveWorkflowMessage = action(approvalActions.SaveWorkflowMessage, {
  right: 'by record',
  run: (caller, form) => addComment(caller, REQUEST, form.instance_id, form),
})
