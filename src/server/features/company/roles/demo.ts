import { UserServiceUrl } from '@/domain/services'
import { employees } from '@/server/db/tables/access'
import { demoStep } from '@/server/demo'

const BUYER_MODULES = ['expenditure_list', 'payable_list', 'customer_list']
const BUYER_ACTIONS = ['show', 'view', 'add'].map((action_type) => ({ action_type }))

export default [
  demoStep('finish', async ({ owner, idOf }) => {
    await owner.ok(UserServiceUrl, {
      action: 'SaveRole',
      role_name: '采购员',
      role_values: JSON.stringify(BUYER_MODULES.map((nav_name) => ({ nav_name, action_type_list: BUYER_ACTIONS }))),
      role_data_list: JSON.stringify(['expenditure', 'payable'].map((area) => ({ area, enter_department_ctrl: 1 }))),
      employee_ids: JSON.stringify([idOf(employees, '许婉婷')]),
    })
  }),
]
