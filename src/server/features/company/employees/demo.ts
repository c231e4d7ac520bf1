import { WORK_STATUS } from '@/domain/employees'
import { EmployeeServiceUrl } from '@/domain/services'
import { departments } from '@/server/db/tables/master-data'
import { demoStep } from '@/server/demo'

const WITHOUT_LOGIN = [
  { real_name: '许婉婷', mobile: '13857100021', sex: '女', department: '采购部', status: WORK_STATUS.employed },
  { real_name: '赵立峰', mobile: '13857100022', sex: '男', department: '行政部', status: WORK_STATUS.employed },
  { real_name: '孙浩', mobile: '13857100023', sex: '男', department: '销售部', status: WORK_STATUS.left },
]

export default [
  demoStep('master data', async ({ owner }) => {
    for (const department_name of ['销售部', '采购部', '财务部', '行政部']) {
      await owner.ok(EmployeeServiceUrl, { action: 'SaveDepartment', department_name })
    }
  }),

  demoStep('setup', async ({ owner, bookkeeper, clerk, idOf, daysAgo }) => {
    const withLogin = [
      {
        member: bookkeeper,
        department: '财务部',
        sex: '女',
        job_id: '1002',
        birthday: '1990-04-18',
        education: '本科',
      },
      { member: clerk, department: '销售部', sex: '男', job_id: '1003', birthday: '1996-09-02', education: '大专' },
    ]
    for (const { member, department, ...particulars } of withLogin) {
      const { employeeId } = member
      const { EmployeeInfo: stored } = await owner.ok(EmployeeServiceUrl, { action: 'GetEmployeeInfo', employeeId })
      const department_id = idOf(departments, department)
      await owner.ok(EmployeeServiceUrl, {
        action: 'SaveEmployee',
        ...particulars,
        employeeId,
        real_name: stored.real_name,
        mobile: stored.mobile,
        status: WORK_STATUS.employed,
        is_allow_login: 1,
        role_id: stored.role_id,
        department_id,
        entry_time: daysAgo(700),
        address: '杭州市西湖区文三路',
        payee_data: JSON.stringify(stored.payee_data),
        project_data: JSON.stringify(stored.project_data),
        department_data: JSON.stringify([{ data_id: department_id }]),
        bank: '招商银行杭州分行',
        bank_account: `621483000000${particulars.job_id}`,
      })
    }

    for (const { department, ...person } of WITHOUT_LOGIN) {
      const department_id = idOf(departments, department)
      await owner.ok(EmployeeServiceUrl, { action: 'SaveEmployee', ...person, department_id, entry_time: daysAgo(300) })
    }
  }),
]
