import { visits } from '../every-page/visits.ts'

export default visits(() => ({
  formManage: {},
  finance_bill_calendar_report: {},
  finance_in_out_report_manage: {},
  finance_funds_report: {},
  finance_cashier_report: {},
  finance_profit_report: {},
  finance_profit_project_report: {},
  finance_receive_age_manage: {},
  finance_in_out_report: {},
  finance_income_sum_report: {},
}))
