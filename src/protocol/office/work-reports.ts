/** Work-report templates, and the reports that go to their receivers. */
import { z } from 'zod'
import { REPORT_TAB, REPORT_TARGET, type ReportTarget } from '@/domain/paperwork'
import { ReportServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, id, json, oneOf, optionalId, paging, text, verbatim } from '../fields'
import {
  commentForm,
  filledForm,
  GetIconList,
  templateForm,
  templateId,
  templateSearch,
  type EntryInfo,
  type EntryRow,
  type Template,
  type TemplateField,
  type Retired,
  type TemplateRow,
} from './paperwork'

/** A person, by the id of their login account. */
export interface Receiver {
  id: number
  name: string
}

/** Both lists are always kept; the target type says which of them holds. */
export interface ReceiverSetting {
  report_target_type: ReportTarget
  employee_list: Receiver[]
  /** By the department's id. */
  department_employee: Record<number, { department_id: number; department_name: string; employee_list: Receiver[] }>
}

export interface ReportRow extends EntryRow {
  title: string
  is_read: 0 | 1
  /** How many comments of others the caller has yet to read. */
  message_to_read: number
}

export interface ReportInfo extends EntryInfo {
  title: string
}

export interface ReportTally {
  employee_name: string
  field_list: { field_title: string; field_value: number }[]
}

const MALFORMED = { error: '接收员工不正确' }

const receiverIds = z
  .array(z.object({ id: id('接收员工') }, MALFORMED), MALFORMED)
  .transform((receivers) => [...new Set(receivers.map((receiver) => receiver.id))])

const departmentReceivers = z
  .record(z.string(), z.object({ department_id: id('部门'), employee_list: receiverIds }, MALFORMED), MALFORMED)
  .transform((entries) => Object.values(entries))

const receiverForm = z.object({
  report_target_type: oneOf(Object.values(REPORT_TARGET), '设置模式'),
  employee_list: blankable(json(receiverIds, '接收员工')),
  department_employee: blankable(json(departmentReceivers, '接收员工')),
})
export type ReceiverForm = z.output<typeof receiverForm>

const reportId = z.object({ reportId: id('汇报') })

const reportSearch = z.object({
  ...paging,
  module_id: optionalId('模版'),
  tab_id: oneOf(Object.values(REPORT_TAB), '列表类型'),
  keyword: text('关键词'),
})
export type ReportSearch = z.output<typeof reportSearch>

const tallySearch = templateId.extend({
  /** An employee's id, or that of their login account. */
  employee_id: optionalId('汇报员工'),
  /** An option of one of the template's choice fields. */
  report_type: verbatim('汇报类型', 5000).optional(),
  start_date: blankable(date('开始日期')),
  end_date: blankable(date('结束日期')),
})
export type TallySearch = z.output<typeof tallySearch>

export const workReportActions = declareActions(ReportServiceUrl, {
  GetIconList,
  GetReportModuleList: {
    request: templateSearch,
    reply: reply<{ ReportModuleList: (Template & { un_read_count: number })[] } & Retired>(),
  },
  SelectSystemReportModuleList: { request: templateSearch, reply: reply<{ ReportModuleList: TemplateRow[] }>() },
  GetReportModuleInfo: {
    request: templateId,
    reply: reply<{ ReportModuleInfo: Template & Partial<ReceiverSetting> }>(),
  },
  SaveReportModule: {
    request: templateForm('report').extend(receiverForm.shape),
    reply: reply<{ module_id: number }>(),
  },
  DeleteReportModule: { request: templateId, reply: reply() },

  GetReportForm: {
    request: templateId.extend({ report_id: optionalId('汇报') }),
    reply: reply<{ ReportForm: (TemplateField & { field_value: string })[] }>(),
  },
  SaveReport: {
    request: z.object({ reportId: optionalId('汇报'), ...filledForm }),
    reply: reply<{ reportId: number }>(),
  },
  GetReportList: { request: reportSearch, reply: reply<{ ReportList: ReportRow[] }>() },
  GetReportInfo: { request: reportId, reply: reply<{ ReportInfo: ReportInfo }>() },
  DeleteReport: { request: reportId, reply: reply() },
  SaveReportMessage: { request: commentForm.extend(reportId.shape), reply: reply() },
  GetReportStatistics: { request: tallySearch, reply: reply<{ StatisticsList: ReportTally[] }>() },
})

declare module '../declare' {
  interface ReportService extends Declared<typeof workReportActions> {}
}
