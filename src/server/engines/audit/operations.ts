/** What a user may do to a document. The same answer fills a detail's `action_list` and guards the actions. */
import { and, eq } from 'drizzle-orm'
import { bitText } from '@/domain/bit'
import { AUDIT_STATUS } from '@/domain/codes'
import type { ActionKey } from '@/domain/permissions'
import { keysOf, recordOf } from '@/domain/records'
import type { ActionList } from '@/protocol/company/audit'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import { can, NO_RIGHT, type Membership } from '../access'
import { sealReason } from '../seals'
import { auditKindOf, type AuditedDocument, type CommonOperations, type Operations } from './kinds'
import { auditTasks } from './tables'

const { NotRequired, Pending, Rejected, Approved } = AUDIT_STATUS

/** The reason, unless the condition is met. Whatever keeps one is named for the obstacle: `sealed`, `notConcluded`. */
export const unless = (isMet: boolean, reason: string) => (isMet ? undefined : reason)

/** Whether the user is asked to decide. False once a colleague has decided the document, or deleted it. */
export function hasOpenStep({ book, user }: Membership, id: number): boolean {
  const where = and(eq(auditTasks.caseId, id), eq(auditTasks.userId, user.id))
  return book.db.select().from(auditTasks).where(where).get()?.isOpen ?? false
}

function sealOn(book: Book, document: AuditedDocument): string | undefined {
  return auditKindOf(document.kind).ignoresSeals ? undefined : sealReason(book, document)
}

/** Why nobody can change the document, whatever their rights. */
function frozenReason({ book }: Membership, document: AuditedDocument): string | undefined {
  return unless(!document.isDeleted, '该单据已删除') ?? sealOn(book, document)
}

/** Why no decision on the document can be taken back, whoever made it. */
export function irrevocableReason(caller: Membership, document: AuditedDocument): string | undefined {
  return auditKindOf(document.kind).noRevoking ?? frozenReason(caller, document)
}

export function operationsOf(caller: Membership, document: AuditedDocument): CommonOperations {
  const usual = usualOperations(caller, document)
  return { ...usual, ...auditKindOf(document.kind).operations?.(caller, document, usual) }
}

function usualOperations(caller: Membership, document: AuditedDocument): CommonOperations {
  const { id, module, status, isDeleted } = document
  const noRight = (action: ActionKey) => unless(can(caller, module, action), NO_RIGHT)
  const frozen = frozenReason(caller, document)
  const approved = unless(status !== Approved, '该单据已审核通过，请先变更状态')
  return {
    edit: noRight('edit') ?? frozen ?? approved,
    delete: noRight('delete') ?? frozen ?? approved,
    correction:
      noRight('edit') ?? frozen ?? unless(status === Approved || status === NotRequired, '该单据尚未生效，无需更正'),
    copy: noRight('copy') ?? noRight('add') ?? unless(!isDeleted, '该单据已删除'),
    audit:
      frozen ??
      unless(status === Pending, '该单据不是待审核状态') ??
      unless(hasOpenStep(caller, id), '您不是该单据当前的审核人'),
    change_status:
      noRight('changestatus') ??
      frozen ??
      unless(status === Approved || status === Rejected, '只有审核完的单据才能变更状态'),
    restore:
      unless(can(caller, 'finance_recyclebin', 'edit'), NO_RIGHT) ??
      unless(isDeleted, '该单据不在回收站中') ??
      sealOn(caller.book, document),
  }
}

export function toActionList<Name extends string>(operations: Operations<Name>): ActionList<Name> {
  return recordOf(keysOf(operations), (name) => bitText(operations[name] === undefined))
}

/** An unknown name must throw: `operations` holds the reasons against each, so a missing one would pass as allowed. */
export function requireOperation<Name extends string>(operations: Operations<Name>, name: NoInfer<Name>) {
  if (!(name in operations)) throw new Error(`There is no operation ${name}.`)
  const reason = operations[name]
  if (reason !== undefined) refuse(reason)
}
