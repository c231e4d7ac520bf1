import { EmployeeServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

export default [
  demoStep('master data', async ({ owner }) => {
    for (const department_name of ['销售部', '采购部', '财务部', '行政部']) {
      await owner.ok(EmployeeServiceUrl, { action: 'SaveDepartment', department_name })
    }
  }),
]
