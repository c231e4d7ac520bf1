/** A request runs on the audit engine, by the flow of its template. It is no bill, and not in the finance inbox. */
import { and, eq, sql, type SQL } from 'drizzle-orm'
import { APPROVAL_MODE } from '@/domain/audit'
import { bit } from '@/domain/bit'
import { AUDIT_STATUS, type AuditStatus } from '@/domain/codes'
import { REQUEST_LIST, REQUEST_STATUS, REQUEST_STATUS_NAMES, type RequestListCode } from '@/domain/paperwork'
import { pickKeys } from '@/domain/records'
import type { RequestInfo, RequestRow, RequestSearch } from '@/protocol/office/approvals'
import type { Book } from '@/server/db/book'
import { countRows, matching, onDays } from '@/server/db/search'
import { employeeRecords, type Caller, type Membership } from '@/server/engines/access'
import * as audit from '@/server/engines/audit'
import { getDocument, versionOf } from '@/server/engines/documents'
import { filedAnswers } from './answers'
import { flowOf } from './approval-rules'
import { commentsOn } from './comments'
import {
  AUTHOR_NAME,
  entryRecords,
  entryRow,
  entryRows,
  filedBy,
  mentioning,
  REQUEST,
  TEMPLATE_NAME,
  titleOf,
} from './entries'
import { comments, entries, type Entry } from './tables'
import { templateRecords, templatesOf } from './templates'

const AUDIT_CODE = 3001

function toAudited(book: Book, { id, authorId, status, createdAt }: Entry): audit.AuditedDocument {
  const applicant = employeeRecords.get(book, authorId)
  return {
    id,
    kind: AUDIT_CODE,
    module: REQUEST.module,
    status,
    isDeleted: false,
    date: createdAt.slice(0, 'YYYY-MM-DD'.length),
    createdAt,
    amount: 0,
    subjectName: titleOf(book, id),
    remark: '',
    creatorId: applicant.userId,
    departmentId: applicant.departmentId,
    handlerId: authorId,
    counterpartyId: null,
    projectId: null,
  }
}

export const requestAudit: audit.AuditKind = {
  code: AUDIT_CODE,
  name: REQUEST.name,
  tab: null,
  flows: {
    of: (book, { id }) => flowOf(templateRecords.get(book, entryRecords.get(book, id).templateId)),
    all: (book) => templatesOf(book, 'approval').map(flowOf),
  },
  ignoresSeals: true,
  noRevoking: '审批意见不能撤销',
  operations({ employee }, { handlerId }, usual) {
    const ofAnother = audit.unless(handlerId === employee.id, '只能修改或删除本人提交的审批单')
    return { edit: ofAnother ?? usual.edit, delete: ofAnother ?? usual.delete }
  },
  describe: ({ subjectName, createdAt }) => `${REQUEST.name}（${subjectName}，提交于${createdAt}）`,
  find({ book }, id) {
    const request = entryRecords.find(book, id, REQUEST.where)
    return request && toAudited(book, request)
  },
  applyStatus: ({ book }, id, status) => entryRecords.update(book, { id }, { status }),
}

/** Every save starts a new round. */
export function submitRequest(caller: Caller, request: Entry): void {
  entryRecords.update(caller.book, request, { status: audit.submitForAudit(caller, toAudited(caller.book, request)) })
}

/** The request, if the caller may do that to it. */
export function requestFor(caller: Caller, id: number, operation: 'edit' | 'delete'): Entry {
  const request = getDocument(caller, REQUEST, id)
  audit.requireOperation(audit.operationsOf(caller, toAudited(caller.book, request)), operation)
  return request
}

const COLUMNS = {
  audit_status: sql<AuditStatus>`${entries.status}`,
  revision: audit.revisionOf(entries.id),
  has_msg: sql<0 | 1>`exists (select 1 from ${comments} where ${eq(comments.entryId, entries.id)})`,
}

const SHOWN_AS: Partial<Record<AuditStatus, RequestRow['status']>> = {
  [AUDIT_STATUS.Pending]: REQUEST_STATUS.Pending,
  [AUDIT_STATUS.Rejected]: REQUEST_STATUS.Rejected,
  [AUDIT_STATUS.Approved]: REQUEST_STATUS.Passed,
}

function toRequestRow({ audit_status, ...row }: ReturnType<typeof entryRow<typeof COLUMNS>>): RequestRow {
  const status = SHOWN_AS[audit_status]
  return {
    ...row,
    status: status ?? REQUEST_STATUS.Passed,
    status_cn: status ? REQUEST_STATUS_NAMES[status] : '无需审核',
  }
}

const LISTS: Record<RequestListCode, (caller: Membership) => SQL> = {
  [REQUEST_LIST.Waiting]: (caller) => audit.awaitsAuditBy(caller, entries.id),
  [REQUEST_LIST.Decided]: (caller) => audit.wasDecidedBy(caller, entries.id),
  [REQUEST_LIST.Mine]: filedBy,
}

export const requestsIn = (caller: Membership, list: RequestListCode) => and(REQUEST.where, LISTS[list](caller))

export function requestPage(caller: Caller, search: RequestSearch) {
  const { book } = caller
  const listed = (list: RequestListCode) =>
    and(requestsIn(caller, list), matching(entries.templateId, search.module_id))
  const found = and(
    listed(search.status_1),
    mentioning(book, search.keyword, TEMPLATE_NAME, AUTHOR_NAME),
    onDays(entries.createdAt, search.start_time, search.end_time),
  )
  return {
    WorkflowInstanceList: entryRows(book, COLUMNS, found, search).map(toRequestRow),
    RecordCount: countRows(book, entries, found),
    todo_count: countRows(book, entries, listed(REQUEST_LIST.Waiting)),
    done_count: countRows(book, entries, listed(REQUEST_LIST.Decided)),
  }
}

export function requestInfo(caller: Caller, request: Entry): RequestInfo {
  const { book } = caller
  const document = toAudited(book, request)
  const operations = pickKeys(audit.operationsOf(caller, document), ['edit', 'delete', 'audit', 'change_status'])
  const plan = audit.planOf(book, request.id)
  return {
    ...toRequestRow(entryRow(book, COLUMNS, request.id)),
    ...audit.auditTrail(caller, document),
    ...versionOf(book, REQUEST, request),
    is_one_approve: plan?.mode ?? 0,
    audit_in_order: bit(plan?.inOrder && plan.mode !== APPROVAL_MODE.AnyOne),
    field_list: filedAnswers(caller, request.id),
    message_list: commentsOn(caller, request.id),
    action_list: audit.toActionList(operations),
  }
}
