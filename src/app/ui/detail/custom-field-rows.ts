import type { CustomFieldValue } from '@/protocol/company/custom-fields'
import type { DetailRow } from './rows'

export function customFieldRows(fields: readonly CustomFieldValue[]): DetailRow<unknown>[] {
  return fields.map((field) => [`${field.field_title}:`, () => field.field_value, { placeholder: '空' }])
}
