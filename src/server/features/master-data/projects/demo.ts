import { PROJECT_STATUS } from '@/domain/master-data'
import { ProjectServiceUrl } from '@/domain/services'
import { demoStep } from '@/server/demo'

/** Start and end are days ago. */
const PROJECTS = [
  { project_name: '西溪门店升级', budget: 60_000, start: 90, end: -60, remark: '门头、货架与收银区改造' },
  { project_name: '企业团购', budget: 30_000, start: 120, end: -180, remark: '面向本地企业的节日礼盒' },
  { project_name: '茶博会参展', budget: 15_000, start: 100, end: 40, remark: '', status: PROJECT_STATUS.finished },
]

export default [
  demoStep('master data', async ({ owner, clerk, daysAgo }) => {
    for (const { start, end, budget, ...project } of PROJECTS) {
      const { projectId } = await owner.ok(ProjectServiceUrl, {
        action: 'SaveProject',
        ...project,
        begin_date: daysAgo(start),
        end_date: daysAgo(end),
        employee_ids: JSON.stringify([owner.employeeId, clerk.employeeId]),
      })
      await owner.ok(ProjectServiceUrl, { action: 'SaveBudget', project_id: projectId, amount: budget })
    }
    const mistake = await owner.ok(ProjectServiceUrl, { action: 'SaveProject', project_name: '春季促销' })
    await owner.ok(ProjectServiceUrl, { action: 'DeleteProject', projectId: mistake.projectId })
  }),
]
