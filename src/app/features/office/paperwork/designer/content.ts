/** What a designer's first tab edits. Its fields stay in the order of adding; the back end sorts them. */
import { getControlTypeName, type ControlType } from '@/domain/form-fields'
import { TEMPLATE_ON } from '@/domain/paperwork'
import type { Template, TemplateField } from '@/protocol/office/paperwork'

export type Content = Omit<Template, 'id'>

export const blankContent = (): Content => ({ module_name: '', icon: '', status: TEMPLATE_ON, field_list: [] })

/** `templateId` is 0 for a template that has not been saved, such as a copy. */
export function newField(control_type: ControlType, templateId = 0): TemplateField {
  return {
    field_id: 0,
    field_name: '',
    module_id: templateId || '',
    control_type,
    item_option: '',
    is_required: 0,
    date_type: 0,
    comment: '',
    is_enabled: 1,
    sort_id: 1,
    is_delete: 0,
    field_title: getControlTypeName(control_type),
  }
}

export const isKept = (field: TemplateField) => Number(field.is_delete) !== 1

/** A saved template keeps the field, marked, so that its save removes it at the back end. */
export function withoutField(fields: TemplateField[], position: number, templateId: number): TemplateField[] {
  return fields.flatMap((field, at) => {
    if (at !== position) return [field]
    return templateId ? [{ ...field, is_delete: 1 }] : []
  })
}
