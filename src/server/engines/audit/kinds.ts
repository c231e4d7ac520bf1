import type { AuditStatus } from '@/domain/codes'
import type { Cents } from '@/domain/money'
import type { ModuleKey } from '@/domain/permissions'
import type { Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '../access'
import { defineHook } from '../hooks'
import type { Placement } from './flow'

/** What routing and the inbox need to know of a document. */
export interface Submission {
  id: number
  /** The code of its `AuditKind`. */
  kind: number
  date: string
  amount: Cents
  subjectName: string
  remark: string
  creatorId: number | null
  counterpartyId: number | null
  projectId: number | null
  departmentId: number | null
  handlerId: number | null
  /** When it was entered, if not just now. */
  createdAt?: string
}

export interface AuditedDocument extends Submission {
  /** The module whose rights govern it. */
  module: ModuleKey
  status: AuditStatus
  isDeleted: boolean
}

export interface AuditKind {
  /** On the wire `flow_type`, `workflow_type` and `audit_type` alike. */
  code: number
  name: string
  /** The tab of the flow settings that lists it. */
  tab: string
  /** By book alone: an approver reaches a document whatever his data rights. */
  find(caller: Caller, id: number): AuditedDocument | undefined
  /** For a kind whose documents can span several departments or projects. */
  partsOf?(book: Book, id: number): Placement[]
  /** Stores the status and brings the books in line with it. It may refuse, which undoes the decision. */
  applyStatus(caller: Caller, id: number, status: AuditStatus): void
}

export const auditKinds = defineHook<AuditKind>()

/** By code, whichever feature registered first. */
export function allAuditKinds(): AuditKind[] {
  return [...auditKinds.entries()].sort((a, b) => a.code - b.code)
}

export function auditKindOf(code: number): AuditKind {
  return auditKinds.entries().find((kind) => kind.code === code) ?? refuse('审核类型不存在')
}

export function findAudited(caller: Caller, code: number, id: number): AuditedDocument {
  const document = auditKindOf(code).find(caller, id)
  return document?.kind === code ? document : refuse('单据不存在')
}
