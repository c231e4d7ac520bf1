/** A template while it is edited. The order of `attrList` is the template's, across all modules. */
import {
  CALCULATION,
  CONTROL,
  formColumns,
  SUMMARY_ROWS,
  type CustomOrderType,
  type TemplateColumn,
} from '@/domain/template-columns'
import type { ProductTemplateInfo } from '@/protocol/stock/product-templates'

/** What the column popup asks, of a column and of a library field alike. */
export type FieldForm = Pick<TemplateColumn, 'field_title' | 'control_type' | 'module_type_arr'>
type Field = FieldForm & Pick<TemplateColumn, 'field_id' | 'field'>

export interface TemplateDraft {
  template_name: string
  include_image: number
  attrList: TemplateColumn[]
  summaryRows: TemplateColumn[]
}

export function fieldFormOf({ field_title, control_type, module_type_arr }: FieldForm): FieldForm {
  return { field_title, control_type, module_type_arr: [...module_type_arr] }
}

export function newColumn(field: Field): TemplateColumn {
  return {
    field_id: field.field_id,
    field: field.field,
    ...fieldFormOf(field),
    calculation_type: CALCULATION.typed,
    formula_list: [],
    formula_expression: null,
    fun_content: '',
    min_value: '',
    max_value: '',
    decimal_point: '',
    is_sys: '0',
    sort_id: '',
  }
}

export function draftOf(template?: ProductTemplateInfo): TemplateDraft {
  const stored = formColumns(template?.attr_list)
  return {
    template_name: template?.product_template_name ?? '',
    include_image: Number(template?.include_image) === 1 ? 1 : 0,
    attrList: stored.filter(({ is_sys }) => is_sys !== '1'),
    summaryRows: SUMMARY_ROWS.map((row) => {
      const column =
        stored.find(({ field_id }) => field_id === row.field_id) ?? newColumn({ ...row, control_type: CONTROL.number })
      return { ...column, ...row, field_title: column.field_title || row.field_title, is_sys: '1' }
    }),
  }
}

export function inModule(columns: readonly TemplateColumn[], type: CustomOrderType): TemplateColumn[] {
  return columns.filter(({ module_type_arr }) => module_type_arr.includes(type))
}

/** After a drag in one module's tab, its columns stand ahead of all others, which keep their order. */
export function withDragged(columns: readonly TemplateColumn[], dragged: readonly TemplateColumn[]): TemplateColumn[] {
  const ids = new Set(dragged.map(({ field_id }) => field_id))
  return [...dragged, ...columns.filter(({ field_id }) => !ids.has(field_id))]
}
