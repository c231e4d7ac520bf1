import { or, type SQL } from 'drizzle-orm'
import type { TemplateRow } from '@/protocol/office/paperwork'
import type { Caller } from '@/server/engines/access'
import { countsByTemplate, type EntryKind } from './entries'
import { templatesOf, toTemplateRow } from './templates'

/**
 * Those that are switched off but hold entries which the caller may read: only a template leads to its entries.
 * `alsoRead` finds those outside the kind's scope.
 */
export function retiredTemplates(caller: Caller, kind: EntryKind, alsoRead?: SQL): TemplateRow[] {
  const off = templatesOf(caller.book, kind.code).filter(({ isOn }) => !isOn)
  if (off.length === 0) return []
  const held = countsByTemplate(caller.book, or(kind.scope?.(caller), alsoRead))
  return off.filter(({ id }) => held.has(id)).map(toTemplateRow)
}
