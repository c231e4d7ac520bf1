import { refuse } from '@/server/db/refusal'
import type { Caller } from '../access'
import type { BillDraft, BillFacts } from './draft'
import { billSources } from './kinds'

/** A stored relation without a source was made by another form, and is kept as it is. */
export function linkToSource(caller: Caller, bill: BillFacts, draft: BillDraft): Partial<BillDraft> {
  const { flowType, relationType, relationId } = bill
  if (relationId === null) return {}
  const source = billSources.entries().find((each) => each.flowType === flowType && each.relationType === relationType)
  if (!source) return draft.id ? {} : refuse('关联类型不正确')
  return { badAmount: 0, ...source.link(caller, { ...bill, relationId }, draft) }
}
