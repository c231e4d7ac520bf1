/** Enters templates and products as the app does, for the demo company and for tests. */
import { recalcProduct } from '@/domain/line-evaluation'
import { CustomOrderServiceUrl } from '@/domain/services'
import { CONTROL, postedColumns, productValues, type CustomOrderType } from '@/domain/template-columns'
import { outlinedColumns, outlinedLine, ownTitlesOf, type TemplateOutline } from '@/domain/template-outline'
import type { Member } from '@/server/demo'

type Typed = Record<string, string | number>

export const GLASS: TemplateOutline = {
  名称: { control: 'text' },
  长: {},
  高: {},
  单价: {},
  面积: { formula: '长 * 高', decimal_point: '2' },
  总金额: { formula: '面积 * 单价', decimal_point: '2' },
}

export const WINDOWS: TemplateOutline = {
  名称: { control: 'text' },
  材质: { control: 'text' },
  长: { min_value: '0.3', max_value: '6', decimal_point: '2' },
  数量: {},
  单价: { formula: '长 * 90', rules: ['材质', { 钢化: '长 * 150', 样品: '0' }] },
  进价: { module_type_arr: ['3'] },
  交货日期: { control: 'date' },
  总金额: { body: 'var t = 【单价】*【数量】\nif (t > 1500) { t *= 0.95 }\nreturn round(t)' },
  销售总额: { formula: '单价 * 数量', decimal_point: '2' },
  采购总额: { formula: '进价 * 数量', decimal_point: '2' },
}

/** A stored template at its latest version, with the columns of that order type, or all. */
export async function openTemplate(member: Member, id: number, order_type?: CustomOrderType) {
  const { data } = await member.ok(CustomOrderServiceUrl, { action: 'GetProductTemplateInfo', id, order_type })
  const columns = data.attr_list
  /** From typed values by title, the whole line by field. */
  const line = (typed: Typed) => recalcProduct(columns, outlinedLine(columns, typed))

  function productRequest(typed: Typed, more: object = {}) {
    const product_list = JSON.stringify([{ id: 0, ...productValues(columns, line(typed)), ...more }])
    return { action: 'SaveCustomProduct', product_template_id: id, product_list } as const
  }

  async function addProduct(typed: Typed, more?: object): Promise<number> {
    const saved = await member.ok(CustomOrderServiceUrl, productRequest(typed, more))
    return saved.data.ids[0] ?? 0
  }

  return { id, version: data.template_version, columns, line, productRequest, addProduct }
}

/** With `id` it saves a new version of that template. */
export async function addTemplate(member: Member, name: string, outline: TemplateOutline, id = 0) {
  const library = await member.ok(CustomOrderServiceUrl, { action: 'GetAttributeFieldList' })
  const fieldIds = new Map(library.data.attribute_data.map((field) => [field.field_title, field.id]))
  for (const field_title of ownTitlesOf(outline).filter((title) => !fieldIds.has(title))) {
    const { control = 'number', module_type_arr = ['1', '2', '3'] } = outline[field_title] ?? {}
    const { data } = await member.ok(CustomOrderServiceUrl, {
      action: 'SaveAttributeField',
      field_title,
      control_type: CONTROL[control],
      module_type_arr: module_type_arr.join(),
    })
    fieldIds.set(field_title, data.field_id)
  }
  const { data } = await member.ok(CustomOrderServiceUrl, {
    action: 'SaveProductTemplate',
    id,
    product_template_name: name,
    attr_list: postedColumns(outlinedColumns(outline, (title) => fieldIds.get(title))),
  })
  return openTemplate(member, data.id)
}
