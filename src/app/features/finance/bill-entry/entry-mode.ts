/** What the entry page was opened for, read from its query. */
import type { QueryOf } from '@/app/platform/address'
import { isPositive } from '@/domain/values'
import type { Side, Source } from './sides'

export interface EntryMode {
  /** The bill to edit, correct or copy; 0 for none. */
  id: number
  isCopy: boolean
  isMulti: boolean
  isCorrection: boolean
  /** The save changes bill `id`. Any other save adds a bill. */
  isUpdate: boolean
  /** Neither a bill nor a relation was named. */
  isBlank: boolean
  relation?: { relation_id: number; relation_type: number }
  /** What the related record is, where the form starts from it. */
  source?: Source
}

const USUAL_RELATION_TYPE = 1

const positive = (value: string | undefined) => (isPositive(value) ? Number(value) : 0)

export function entryModeOf(side: Side, query: QueryOf<'addIncomeBill' | 'addSpendBill'>): EntryMode {
  const id = positive(query.id)
  const isCopy = isPositive(query.copy)
  const relation = isPositive(query.relation_id)
    ? { relation_id: Number(query.relation_id), relation_type: positive(query.relation_type) || USUAL_RELATION_TYPE }
    : undefined
  return {
    id,
    isCopy,
    isMulti: isPositive(query.multi),
    isCorrection: isPositive(query.correction),
    isUpdate: id > 0 && !isCopy,
    isBlank: id === 0 && !relation,
    relation,
    source: relation && side.sources[relation.relation_type],
  }
}

export function entryTitle({ name, debt }: Side, mode: EntryMode): string {
  if (mode.source) return `${mode.source === 'debt' ? debt.word : '报销'}转${name}`
  if (mode.isCorrection) return `更正${name}账单`
  if (mode.isMulti) return `编辑多笔${name}账单`
  if (mode.isCopy) return `复制${name}账单`
  return mode.id ? `编辑${name}账单` : `新增${name}`
}
