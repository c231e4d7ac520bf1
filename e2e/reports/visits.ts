import { visits } from '../every-page/visits.ts'

export default visits((demo) => {
  const project = { project_id: demo.project.id, project_name: demo.project.name }
  const customer = { customer_id: demo.customer.id, customer_name: demo.customer.name }

  return {
    customerStatisticalDetail: customer,
    projectStatisticalManage: project,
    customerFlowDetail: customer,
    projectFlowManage: project,
  }
})
