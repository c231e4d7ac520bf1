/** What stock-takes and transfers have in common: one person's work in a warehouse on one day. */
import { z } from 'zod'
import type { EditVersion } from '@/domain/edit-version'
import type { QuantityText } from '@/domain/quantity'
import { attachmentFields, type Attachment } from '../company/attachments'
import { blankable, date, id, longText, optionalId, paging, text } from '../fields'
import { goodsLineFields, type LineGoods } from './lines'

export const headFields = (person: string) => ({
  warehouse_id: id('仓库'),
  warehouse_name: text('仓库名称'),
  date: date(),
  employee_id: id(person),
  employee_name: text(person),
  remark: longText(),
  ...attachmentFields,
})
export type PostedHead = z.output<z.ZodObject<ReturnType<typeof headFields>>>

export const lineFields = { ...goodsLineFields, remark: text('产品备注') }
export type PostedLine = z.output<z.ZodObject<typeof lineFields>>

export const searchFields = {
  ...paging,
  keyword: text('关键词', 100),
  warehouse_id: optionalId('仓库'),
  start_time: blankable(date('开始日期')),
  end_time: blankable(date('结束日期')),
}
export type HeadSearch = z.output<z.ZodObject<typeof searchFields>>

export interface HeadRow {
  id: number
  warehouse_id: number
  warehouse_name: string
  date: string
  employee_id: number
  employee_name: string
  remark: string
  add_time: string
}

export interface HeadInfo extends HeadRow, EditVersion {
  attach_list: Attachment[]
}

export interface LineInfo extends LineGoods {
  id: number
  quantity: QuantityText
  remark: string
}
