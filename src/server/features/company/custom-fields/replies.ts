import { bit } from '@/domain/bit'
import { byModuleFlag, CUSTOM_FIELD_MODULES, customFieldName } from '@/domain/custom-fields'
import type { CustomField, CustomFieldDefinition } from '@/protocol/company/custom-fields'
import type { CustomFieldRecord } from '@/server/engines/custom-fields'

export function toFormField(field: CustomFieldRecord, value: string): CustomField {
  const options = field.controlType === 'select' ? field.options : []
  return {
    field_id: field.id,
    field_name: customFieldName(field.id),
    field_title: field.title,
    field_value: value,
    control_type: field.controlType,
    is_required: bit(field.isRequired),
    is_num: bit(field.isNumeric),
    item_option_array: options.map((option) => ({ label: option, value: option })),
  }
}

export function toDefinition(field: CustomFieldRecord): CustomFieldDefinition {
  const modules = CUSTOM_FIELD_MODULES.filter(({ channel }) => field.channels.includes(channel))
  return {
    field_id: field.id,
    field_title: field.title,
    control_type: field.controlType,
    item_option: field.options.join(','),
    is_required: bit(field.isRequired),
    is_showlist: bit(field.isShownInLists),
    is_num: bit(field.isNumeric),
    is_unique: bit(field.isUnique),
    sort_id: field.sort,
    used_modules: modules.map(({ label }) => label).join('、'),
    module_count: modules.length,
    ...byModuleFlag((channel) => bit(field.channels.includes(channel))),
  }
}
