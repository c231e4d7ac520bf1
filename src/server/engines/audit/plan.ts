/**
 * A plan is frozen when a document is submitted, so a later change of flow or group leaves the round alone.
 * Where the round stands is never stored: it is the plan with the round's decisions played over it.
 */
import { VERDICT, type Verdict } from '@/domain/audit'
import { AUDIT_STATUS, type AuditStatus } from '@/domain/codes'

/** Any one of its people settles a step. */
export interface AuditStep {
  name: string
  userIds: number[]
}

export interface AuditPlan {
  steps: AuditStep[]
  inOrder: boolean
  /** Who is told when the round ends. */
  copyIds: number[]
}

export interface Progress {
  status: AuditStatus
  /** The steps that can be decided now, and those that wait for them. */
  open: AuditStep[]
  queued: AuditStep[]
}

function progressWith(plan: AuditPlan, remaining: AuditStep[]): Progress {
  const openCount = plan.inOrder ? 1 : remaining.length
  return {
    status: remaining.length > 0 ? AUDIT_STATUS.Pending : AUDIT_STATUS.Approved,
    open: remaining.slice(0, openCount),
    queued: remaining.slice(openCount),
  }
}

/** A pass settles every open step of that person; one rejection ends the round. */
export function progressOf(plan: AuditPlan, decisions: readonly { userId: number; verdict: Verdict }[]): Progress {
  let progress = progressWith(plan, plan.steps)
  for (const { userId, verdict } of decisions) {
    if (verdict === VERDICT.Reject) return { status: AUDIT_STATUS.Rejected, open: [], queued: [] }
    const stillOpen = progress.open.filter((step) => !step.userIds.includes(userId))
    progress = progressWith(plan, [...stillOpen, ...progress.queued])
  }
  return progress
}

export function peopleOf(steps: AuditStep[]): number[] {
  return [...new Set(steps.flatMap((step) => step.userIds))]
}
