import { definePages, page } from '@/app/core/pages'

const statistics = () => import('./StatisticsPage.vue')
const flows = () => import('./FlowsPage.vue')

export default definePages({
  customerStatisticalDetail: page(statistics, { of: 'Counterparty' }),
  projectStatisticalManage: page(statistics, { of: 'Project' }),
  customerFlowDetail: page(flows, { of: 'Counterparty' }),
  projectFlowManage: page(flows, { of: 'Project' }),
})
