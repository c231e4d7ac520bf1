import { fromCents } from '@/domain/money'
import { projectActions, type BudgetRow } from '@/protocol/master-data/projects'
import { projectRecords } from '@/server/db/master-records'
import { containing } from '@/server/db/search'
import { projects } from '@/server/db/tables/master-data'
import { writeLog } from '@/server/engines/log'
import { roundedTotal } from '@/server/features/reports/finance-reports'
import { figuresBy } from '@/server/features/reports/statistics'
import { pendingCommission } from '@/server/features/reports/stock-reports'
import { action } from '@/server/http/action'
import { projectPage, projectScope } from '../projects'

export const getBudgetList = action(projectActions.GetBudgetList, {
  right: ['project_list', 'viewfinanceinfo'],
  run(caller, request) {
    const rows = projectPage(caller, request, containing(request.keyword, projects.name))
    const ids = rows.map(({ id }) => id)
    const figuresOf = figuresBy(caller, 'projectId', ids, request.year_month)
    const commission = pendingCommission(caller, {})
    return {
      BudgetList: rows.map((project): BudgetRow => {
        const { expenditure, payable, reimbursable } = figuresOf(project.id)
        return {
          project_id: project.id,
          project_name: project.name,
          amount: fromCents(project.budget),
          total_paid: fromCents(expenditure),
          balance: fromCents(project.budget - expenditure),
          payable_amount: fromCents(payable),
          reimbursement_amount: fromCents(reimbursable),
          // The books keep no payroll, so this is commission alone.
          payroll_commission_amount: fromCents(
            roundedTotal(commission.filter(({ projectId }) => projectId === project.id)),
          ),
        }
      }),
    }
  },
})

export const saveBudget = action(projectActions.SaveBudget, {
  right: ['project_list', 'edit'],
  run(caller, { project_id, amount }) {
    const project = projectRecords.get(caller.book, project_id, projectScope(caller))
    projectRecords.update(caller.book, project, { budget: amount })
    const detail = `项目预算：${project.name} ${fromCents(project.budget)} 改为 ${fromCents(amount)}`
    writeLog(caller, { operation: '修改', detail, recordId: project.id })
  },
})
