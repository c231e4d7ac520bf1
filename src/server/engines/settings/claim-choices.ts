import { inArray } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { Condition } from '@/server/db/book'
import { responsibleFor, type Membership } from '../access'
import { bookSettings } from './book-settings'

const ONLY_MY_OWN = '2'
const RESPONSIBILITY = { payee: 'counterparty', project: 'project' } as const

/** A book may limit the pickers of a reimbursement to the records that the user is responsible for. */
export function offeredForClaim(
  member: Membership,
  purpose: string | null,
  row: keyof typeof RESPONSIBILITY,
  id: SQLiteColumn,
): Condition {
  const isLimited =
    purpose === 'reimbursement' && bookSettings(member.book)[`is_reimbursement_${row}_show`] === ONLY_MY_OWN
  return isLimited ? inArray(id, responsibleFor(member, RESPONSIBILITY[row])) : undefined
}
