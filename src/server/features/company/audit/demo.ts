import { APPROVAL_MODE, ITEM_SCOPE, ROUTING, VERDICT, type Verdict } from '@/domain/audit'
import { M_FLOW_TYPE } from '@/domain/codes'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { accounts, categories, departments } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'
import type { Member } from '@/server/demo/client'

const { Expenditure } = M_FLOW_TYPE

const entries = (...members: Member[]) => members.map(({ userId }) => ({ user_id: userId }))

function setExpenditureFlow(owner: Member, bookkeeper: Member, routing: object) {
  return owner.ok(UserServiceUrl, {
    action: 'SaveAuditSettingWithDeptProject',
    audit_setting: JSON.stringify({
      workflow_type: Expenditure,
      is_one_approve: APPROVAL_MODE.AnyOne,
      audit_in_order: 1,
      audit_user_list: entries(owner, bookkeeper),
      is_cc_to_creator: 1,
      audit_type: ITEM_SCOPE.Department,
      ...routing,
    }),
  })
}

export default [
  demoStep('setup', async ({ owner, bookkeeper }) => {
    await owner.ok(UserServiceUrl, {
      action: 'SaveAuditUserGroup',
      group_name: '财务审核组',
      audit_user_list: JSON.stringify(entries(owner, bookkeeper)),
    })
    await setExpenditureFlow(owner, bookkeeper, { audit_mode: ROUTING.Overall })
  }),

  // Since this week, what the office spends goes to the bookkeeper and then to the owner. One bill is with each.
  demoStep('finish', async ({ owner, bookkeeper, clerk, idOf, daysAgo }) => {
    const office = idOf(departments, '行政部')
    await setExpenditureFlow(owner, bookkeeper, {
      audit_mode: ROUTING.ByItem,
      is_deptproject_alone: 1,
      deptproject_audit_user_list: [
        {
          item_id: office,
          is_one_approve: APPROVAL_MODE.All,
          audit_in_order: 1,
          user_list: entries(bookkeeper, owner),
          cc_user_list: entries(owner),
          is_cc_to_creator: 1,
        },
      ],
    })
    const bill = {
      paytype_id: idOf(accounts, '工商银行'),
      category_id: idOf(categories, '采购支出'),
      department_id: office,
    }
    const spend = (amount: number, remark: string) =>
      clerk.ok(FinanceServiceUrl, { action: 'SaveExpenditure', ...bill, date: daysAgo(1), amount, remark })

    async function decide(op_type: Verdict, { bill_id }: { bill_id: number }, remark: string) {
      const todo_list = JSON.stringify([{ audit_type: Expenditure, target_id: bill_id }])
      await bookkeeper.ok(UserServiceUrl, { action: 'AccountBatchAudit', op_type, todo_list, remark })
    }

    await decide(VERDICT.Reject, await spend(4200, '购置咖啡机'), '超出本月行政预算')
    await decide(VERDICT.Pass, await spend(2380, '更换前台打印机'), '已核对报价')
    await spend(1560, '会议室添置座椅')
  }),
]
