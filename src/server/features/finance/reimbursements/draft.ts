/** From either reimbursement form to a draft. */
import { M_FLOW_TYPE } from '@/domain/codes'
import { recordOf } from '@/domain/records'
import type { Expense, ReimbursementForm } from '@/protocol/finance/reimbursements'
import { refuse } from '@/server/db/refusal'
import type { Bill } from '@/server/db/tables/bills'
import { subjectFromForm, type BillDraft } from '@/server/engines/bills'

export function reimbursementDraft(form: ReimbursementForm, stored: Bill | undefined): BillDraft {
  const posted = form.multi_accounting_list ?? []
  const lines = posted.map((line, index) => expenseOf(line, `第${index + 1}笔`))
  const [first] = lines
  const expense = first ? { ...first, ...sharedBy(lines), remark: form.remark } : expenseOf(form)
  if (stored && (stored.part === 'sum') !== (first !== undefined)) refuse('单笔报销与多笔报销不能互相修改')

  const employeeId = form.employee_id ?? refuse('报销员工不能为空')
  const claim = {
    flowType: M_FLOW_TYPE.Declare,
    date: form.date,
    employeeId,
    // Data rights and the audit inbox know a document's person as its handler.
    handlerId: employeeId,
    departmentId: form.department_id,
  }
  return {
    id: stored?.id,
    ...claim,
    ...expense,
    members: lines.map((line, index) => ({ ...claim, ...line, isLine: true, storedId: posted[index]?.line_id })),
  }
}

function expenseOf(expense: Expense, position = '') {
  const { amount, payee_id, project_id, remark } = expense
  if (amount <= 0) refuse(`${position}报销金额必须大于0`)
  if (!expense.category_id) refuse(`${position}支出科目不能为空`)
  return { amount, ...subjectFromForm(expense), counterpartyId: payee_id, projectId: project_id, remark }
}

/** The whole has a subject, a counterparty or a project only where all its lines name the same. */
function sharedBy(lines: ReturnType<typeof expenseOf>[]) {
  const shared = (field: 'subjectId' | 'subSubjectId' | 'counterpartyId' | 'projectId') => {
    const [id = null, ...others] = new Set(lines.map((line) => line[field]))
    return others.length === 0 ? id : null
  }
  return recordOf(['subjectId', 'subSubjectId', 'counterpartyId', 'projectId'], shared)
}
