import { FinanceServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

export default [
  demoStep('setup', async ({ owner }) => {
    await owner.ok(FinanceServiceUrl, {
      action: 'SaveAttribute',
      field_title: '合同编号',
      control_type: 'single-text',
      is_showlist: 1,
      sort_id: 1,
      show_in_income: 1,
      show_in_receivable: 1,
    })
    await owner.ok(FinanceServiceUrl, {
      action: 'SaveAttribute',
      field_title: '票据情况',
      control_type: 'select',
      item_option: '票据齐全,待补票据,无票据',
      show_in_expenditure: 1,
      show_in_reimbursement: 1,
    })
  }),
]
