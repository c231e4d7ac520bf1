import { APPROVAL_MODE, ROUTING, VERDICT, type Verdict } from '@/domain/audit'
import { REPORT_TARGET, TEMPLATE_ON, type PaperworkKind } from '@/domain/paperwork'
import { ReportServiceUrl, WorkflowServiceUrl } from '@/domain/services'
import { departmentRecords } from '@/server/db/master-records'
import { demoStep } from '@/server/demo'
import type { Member } from '@/server/demo/client'
import { SYSTEM_TEMPLATES } from './system-templates'
import { formFieldsOf } from './template-fields'

function copyOf(kind: PaperworkKind, module_name: string) {
  const source = SYSTEM_TEMPLATES[kind].find((template) => template.module_name === module_name)
  return { module_name, icon: source?.icon ?? '', status: TEMPLATE_ON, field_list: JSON.stringify(source?.field_list) }
}

/** The values go to the template's fields in their order. */
function filled({ book }: Member, module_id: number, values: (string | string[])[]) {
  const answers = formFieldsOf(book, module_id).map(({ field_id }, at) => {
    const value = values[at] ?? ''
    return { field_id, field_value: typeof value === 'string' ? value : JSON.stringify(value) }
  })
  return { module_id, field_list: JSON.stringify(answers) }
}

export default [
  demoStep('documents', async ({ owner, bookkeeper, clerk, daysAgo }) => {
    async function design(name: string, is_one_approve: number, approvers: Member[]) {
      const audit_user_list = approvers.map(({ userId }) => ({ user_id: userId }))
      const dept_audit_user_list = departmentRecords.all(owner.book).map(({ id }) => ({ item_id: id }))
      const rule = {
        is_one_approve,
        audit_in_order: 1,
        audit_user_list,
        dept_audit_user_list,
        audit_mode: ROUTING.Overall,
      }
      const form = { ...copyOf('approval', name), audit_setting: JSON.stringify(rule) }
      return (await owner.ok(WorkflowServiceUrl, { action: 'SaveWorkflowModule', ...form })).module_id
    }
    const file = async (by: Member, templateId: number, ...values: (string | string[])[]) =>
      (await by.ok(WorkflowServiceUrl, { action: 'SaveWorkflowInstance', ...filled(by, templateId, values) }))
        .instance_id
    const decide = (by: Member, instance_id: number, auditType: Verdict, remark: string) =>
      by.ok(WorkflowServiceUrl, { action: 'AuditWorkflowInstance', instance_id, auditType, remark })
    const days = (first: number, last: number) => [daysAgo(-first), daysAgo(-last)]

    const leave = await design('请假', APPROVAL_MODE.AnyOne, [owner])
    const travel = await design('出差', APPROVAL_MODE.All, [bookkeeper, owner])
    const module_id = await design('加班', APPROVAL_MODE.AnyOne, [])
    await owner.ok(WorkflowServiceUrl, { action: 'DeleteWorkflowModule', module_id })

    const passed = await file(clerk, leave, '年假', days(10, 12), '3', '回老家参加婚礼')
    await decide(owner, passed, VERDICT.Pass, '请做好客户交接')
    const rejected = await file(owner, travel, '武夷山', days(2, 6), ['飞机'], '6800', '考察岩茶供应商')
    await decide(bookkeeper, rejected, VERDICT.Reject, '与年终盘点冲突，建议改期')
    await file(bookkeeper, leave, '调休', days(5, 5), '1', '上周六加班结账')

    const instance_id = await file(
      clerk,
      travel,
      '上海',
      days(3, 4),
      ['火车', '汽车'],
      '1200',
      '拜访澄心食品，洽谈续约',
    )
    await decide(bookkeeper, instance_id, VERDICT.Pass, '费用在预算内')
    await clerk.ok(WorkflowServiceUrl, {
      action: 'SaveWorkflowMessage',
      instance_id,
      content: '客户约在上午，麻烦尽快审批。',
    })
    await clerk.ok(WorkflowServiceUrl, { action: 'GetWorkflowInstanceInfo', instance_id })

    const mistake = await file(clerk, leave, '事假', days(1, 1), '1', '填错了')
    await decide(owner, mistake, VERDICT.Pass, '')
    await owner.ok(WorkflowServiceUrl, { action: 'ChangeWorkflowInstanceStatus', instance_id: mistake })
    await clerk.ok(WorkflowServiceUrl, { action: 'DeleteWorkflowInstance', instance_id: mistake })
  }),

  demoStep('documents', async ({ owner, bookkeeper, clerk }) => {
    async function design(name: string) {
      const to = { report_target_type: REPORT_TARGET.Overall, employee_list: JSON.stringify([{ id: owner.userId }]) }
      return (await owner.ok(ReportServiceUrl, { action: 'SaveReportModule', ...copyOf('report', name), ...to }))
        .module_id
    }
    const file = async (by: Member, templateId: number, ...values: string[]) =>
      (await by.ok(ReportServiceUrl, { action: 'SaveReport', ...filled(by, templateId, values) })).reportId

    const daily = await design('日报')
    const weekly = await design('周报')
    await owner.ok(ReportServiceUrl, { action: 'DeleteReportModule', module_id: await design('月报') })

    const reportId = await file(clerk, weekly, '回访老客户八家，签下云栖酒店的礼盒订单。', '正常', '跟进企业团购报价。')
    await owner.ok(ReportServiceUrl, { action: 'GetReportInfo', reportId })
    await owner.ok(ReportServiceUrl, { action: 'SaveReportMessage', reportId, content: '团购报价周三前给我看一下。' })
    await file(clerk, weekly, '团购样品已寄出，对方尚未确认。', '延期', '上门演示，争取签约。')
    await file(bookkeeper, weekly, '完成上月结账和银行对账。', '正常', '催收到期的应收款。')
    await file(clerk, daily, '门店补货，整理客户名单。', '准备出差材料。')
    await clerk.ok(ReportServiceUrl, { action: 'DeleteReport', reportId: await file(clerk, daily, '发错了') })
  }),
]
