/** Ready-made templates, which a company can only copy. Their ids lie below those of any record. */
import type { ControlType } from '@/domain/form-fields'
import { TEMPLATE_ON, type PaperworkKind } from '@/domain/paperwork'
import type { Template } from '@/protocol/office/paperwork'
import { iconAt } from './icons'
import { toTemplateField } from './template-fields'

type Line = [title: string, controlType: ControlType, need?: 'required' | 'optional', options?: string]

function template(id: number, module_name: string, icon: string, lines: Line[]): Template {
  const field_list = lines.map(([title, controlType, need, options = ''], at) =>
    toTemplateField({
      id: id * 100 + at,
      templateId: id,
      title,
      controlType,
      options,
      isRequired: need === 'required',
      isEnabled: true,
      dateType: 0,
      comment: '',
      // A field that a designer adds starts at 1 too, and so comes after these.
      sort: 1,
    }),
  )
  return { id, module_name, icon, status: TEMPLATE_ON, field_list }
}

export const SYSTEM_TEMPLATES: Record<PaperworkKind, Template[]> = {
  approval: [
    template(1, '请假', iconAt('leave'), [
      ['请假类型', 'select', 'required', '事假,病假,年假,调休,婚假,产假,其它'],
      ['请假时间', 'date-range', 'required'],
      ['请假天数', 'number', 'required'],
      ['请假事由', 'textarea', 'required'],
      ['证明材料', 'multi-pic'],
    ]),
    template(2, '加班', iconAt('overtime'), [
      ['加班日期', 'date', 'required'],
      ['加班小时', 'number', 'required'],
      ['补偿方式', 'select', 'optional', '调休,加班费'],
      ['加班事由', 'textarea', 'required'],
    ]),
    template(3, '出差', iconAt('travel'), [
      ['出差地点', 'single-text', 'required'],
      ['出差时间', 'date-range', 'required'],
      ['交通工具', 'checkbox', 'optional', '火车,飞机,汽车,自驾'],
      ['预计费用', 'decimal'],
      ['出差事由', 'textarea', 'required'],
      ['附件', 'file'],
    ]),
    template(4, '物品领用', iconAt('supplies'), [
      ['物品名称', 'single-text', 'required'],
      ['数量', 'number', 'required'],
      ['领用日期', 'date', 'required'],
      ['用途', 'textarea'],
    ]),
  ],
  report: [
    template(11, '日报', iconAt('daily'), [
      ['今日完成', 'textarea', 'required'],
      ['明日计划', 'textarea'],
      ['需要协调', 'textarea'],
      ['图片', 'multi-pic'],
    ]),
    template(12, '周报', iconAt('weekly'), [
      ['本周完成', 'textarea', 'required'],
      ['整体进度', 'select', 'optional', '正常,提前,延期'],
      ['下周计划', 'textarea', 'required'],
      ['附件', 'file'],
    ]),
    template(13, '月报', iconAt('monthly'), [
      ['本月总结', 'textarea', 'required'],
      ['目标达成', 'select', 'optional', '超额完成,已完成,未完成'],
      ['下月计划', 'textarea', 'required'],
      ['附件', 'file'],
    ]),
  ],
}
