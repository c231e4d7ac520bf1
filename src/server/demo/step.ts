/** A feature's share of the demo company: the default export of its demo.ts is a list of steps. */
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { BookTable } from '@/server/db/book'
import type { Member } from './client'

/**
 * Steps run stage by stage. Within a stage a step may count on the earlier ones of its own file, but not on another
 * feature's: what others build on goes into an earlier stage. The lists are what master data itself names.
 */
export const DEMO_STAGES = ['lists', 'master data', 'setup', 'documents', 'follow-ups', 'finish'] as const

export interface Demo {
  owner: Member
  bookkeeper: Member
  /** Has few rights, and sees only their own data. */
  clerk: Member
  daysAgo(days: number): string
  /** The id of a record that an earlier step made. */
  idOf(table: BookTable & { name: SQLiteColumn }, name: string): number
}

export interface DemoStep {
  stage: (typeof DEMO_STAGES)[number]
  run(demo: Demo): Promise<void>
}

export function demoStep(stage: DemoStep['stage'], run: DemoStep['run']): DemoStep {
  return { stage, run }
}
