import { M_ATTRIBUTE_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { visits } from '../every-page/visits.ts'
import { DEMO_PHONES } from '../support/index.ts'

export default visits((demo) => {
  const book = { selectBookId: demo.book.id, selectBookName: demo.book.name }
  const employee = { employee_id: demo.clerk.id, employee_name: demo.clerk.name }

  return {
    fileManage: {},
    fileDownload: {},

    auditManage: {},
    toDoManage: {},
    toAuditManage: {},
    doneAuditManage: {},
    workerGroupManage: {},
    addWorkerGroup: { id: demo.auditGroup.id },
    auditSetManage: {},
    auditSetDetail: { workflow_type: M_FLOW_TYPE.Declare },
    auditProjectSetManage: { is_alone_setting: 1 },

    bookManage: {},
    addBook: {},
    copyBookManage: { copyBookId: demo.book.id, copyBookName: demo.book.name },
    clearModuleBookManage: book,
    clearSomeBookData: book,
    companyManage: {},

    editCompanyInfo: {},

    attributeManage: {},
    aloneAttributeList: { channel_id: M_ATTRIBUTE_TYPE.Channel_Income },
    addAttribute: {},
    selectAttributeType: {},

    workerManage: {},
    workerListManage: {},
    addWorker: {},
    workerDetail: employee,
    resetWorkPassword: { ...employee, real_name: demo.clerk.name, mobile: DEMO_PHONES.clerk },
    departmentManage: {},
    addDepartment: {},

    systemLogManage: {},

    myRole: {},
    workerRoleManage: {},
    addWorkerRole: { role_id: demo.role.id },
    addSysWorkerRole: { role_id: demo.systemRole.id },

    closeAccountManage: {},

    systemManage: {},
    functionSetManage: {},
    toolsManage: {},
    defaultSetManage: {},
    functionDataSetManage: {},
    functionVoucherRuleSetManage: {},
    functionFinanceSetManage: {},
    functionSortSetManage: {},
    functionOverallSetManage: {},
    functionErpSetManage: {},
    editErpCommissionRule: { settleType2: 2, rules: JSON.stringify([{ price: '10000', ratio: '2' }]) },
  }
})
