import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    customerStatisticalDetail: Takes<'customer_id' | 'customer_name'>
    customerFlowDetail: Takes<'customer_id' | 'customer_name'>
    projectStatisticalManage: Takes<'project_id' | 'project_name'>
    projectFlowManage: Takes<'project_id' | 'project_name'>
  }
}

const statistics = () => import('./StatisticsPage.vue')
const flows = () => import('./FlowsPage.vue')

export default definePages({
  customerStatisticalDetail: page(statistics, { of: 'Counterparty' }),
  projectStatisticalManage: page(statistics, { of: 'Project' }),
  customerFlowDetail: page(flows, { of: 'Counterparty' }),
  projectFlowManage: page(flows, { of: 'Project' }),
})
