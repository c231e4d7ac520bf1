import { z } from 'zod'
import { PROJECT_POSITION, PROJECT_STATUS, type Named } from '@/domain/master-data'
import type { Money } from '@/domain/money'
import { ProjectServiceUrl } from '@/domain/services'
import { attachmentFields, type Attachment } from '../company/attachments'
import { withCustomFields, type CustomFieldValue } from '../company/custom-fields'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, flag, id, money, month, oneOf, optionalId, paging, requiredText, text } from '../fields'
import { searchFields, sortNumber, staffIds } from './records'
import type { ProjectFinances } from '../reports/statistics'

type ProjectStatus = (typeof PROJECT_STATUS)[keyof typeof PROJECT_STATUS]

export interface ProjectFields {
  id: number
  project_name: string
  status: ProjectStatus
  is_enabled: 0 | 1
  sort_id: number
  begin_date: string
  end_date: string
  add_time: string
}

export interface ProjectRow extends ProjectFields {
  /** Absent for a picker, and for a role that may not see the finances of projects. */
  profit_sum?: Money
  employee_count: number
}

export interface ProjectInfo extends ProjectFields {
  remark: string
  employee_ids: Named[]
  attach_list: Attachment[]
  attribute_list: CustomFieldValue[]
}

export interface BudgetRow {
  project_id: number
  project_name: string
  amount: Money
  total_paid: Money
  /** The budget less what was paid. */
  balance: Money
  /** These three are what is still owed, whatever month was asked for. */
  payable_amount: Money
  reimbursement_amount: Money
  payroll_commission_amount: Money
}

const projectId = z.object({ projectId: id('项目') })
const status = () => oneOf(Object.values(PROJECT_STATUS), '项目状态')

export const projectActions = declareActions(ProjectServiceUrl, {
  GetProjectList: {
    request: z.object({
      ...paging,
      ...searchFields,
      is_enabled: blankable(oneOf([0, 1], '是否启用')),
      status: blankable(status()),
      /** The projects that run on some day of this range. */
      start_time: blankable(date('开始时间')),
      end_time: blankable(date('结束时间')),
      /** A reimbursement is offered the same projects as any other form. */
      add_type: blankable(oneOf(['reimbursement'])),
    }),
    reply: reply<{ ProjectList: ProjectRow[] }>(),
  },
  SaveProject: {
    request: withCustomFields({
      projectId: optionalId('项目'),
      project_name: requiredText('项目名称'),
      begin_date: blankable(date('开始时间')).optional(),
      end_date: blankable(date('结束时间')).optional(),
      status: status().optional(),
      is_enabled: flag('是否启用').optional(),
      /** Counts only for a new project. */
      position: blankable(oneOf(Object.values(PROJECT_POSITION), '显示位置')),
      sort_id: sortNumber().optional(),
      remark: text('备注信息').optional(),
      employee_ids: staffIds().optional(),
      ...attachmentFields,
    }),
    reply: reply<{ projectId: number }>(),
  },
  GetProjectInfo: { request: projectId, reply: reply<{ ProjectInfo: ProjectInfo } & Partial<ProjectFinances>>() },
  DeleteProject: { request: projectId, reply: reply() },
  GetBudgetList: {
    request: z.object({ ...paging, keyword: searchFields.keyword, year_month: blankable(month('使用月份')) }),
    reply: reply<{ BudgetList: BudgetRow[] }>(),
  },
  SaveBudget: {
    request: z.object({
      project_id: id('项目'),
      amount: money('预算金额').refine((cents) => cents >= 0, { error: '预算金额不能小于0' }),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface ProjectService extends Declared<typeof projectActions> {}
}
