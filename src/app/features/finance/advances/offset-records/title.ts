import { relationNameOf } from '@/domain/bills'
import type { FlowType } from '@/domain/codes'

/** A kind of offset is called after the relation of its records. */
export function titleOf(records: { flow_type: FlowType; relation_type: number }): string {
  return relationNameOf({ flowType: records.flow_type, relationType: records.relation_type })
}
