import { and, eq, gte, isNull, lte, or } from 'drizzle-orm'
import { PROJECT_STATUS } from '@/domain/master-data'
import { fromCents } from '@/domain/money'
import type { ParsedRequestOf } from '@/protocol/declare'
import { projectActions, type ProjectRow } from '@/protocol/projects'
import { inBook, type Condition } from '@/server/db/book'
import { storedOrder } from '@/server/db/ordering'
import { containing, pageOf } from '@/server/db/search'
import { projects } from '@/server/db/tables/master-data'
import { can } from '@/server/engines/access'
import { action } from '@/server/http/action'
import { staffCount } from '../../employees'
import { projectProfits } from '../profit'
import { projectScope } from '../projects'

/** A project without a start or an end is open on that side. */
function projectFilter(request: ParsedRequestOf<typeof projectActions.GetProjectList>): Condition {
  const { keyword, is_enabled, status, start_time, end_time } = request
  return and(
    containing(keyword, projects.name, projects.remark),
    is_enabled === null ? undefined : eq(projects.isEnabled, is_enabled === 1),
    status === null ? undefined : eq(projects.isFinished, status === PROJECT_STATUS.finished),
    start_time === null ? undefined : or(isNull(projects.endDate), gte(projects.endDate, start_time)),
    end_time === null ? undefined : or(isNull(projects.beginDate), lte(projects.beginDate, end_time)),
  )
}

export const getProjectList = action(projectActions.GetProjectList, {
  right: ({ is_selector }) => (is_selector ? 'none' : ['project_list', 'show']),
  run(caller, request) {
    const { book } = caller
    const { limit, offset } = pageOf(request)
    const rows = book.db
      .select({ project: projects, staff: staffCount(book, projects.id) })
      .from(projects)
      .where(inBook(book, projects, projectScope(caller), projectFilter(request)))
      .orderBy(...storedOrder(projects))
      .limit(limit)
      .offset(offset)
      .all()
    const showsProfit = !request.is_selector && can(caller, 'project_list', 'viewfinanceinfo')
    const profits = showsProfit
      ? projectProfits(
          caller,
          rows.map(({ project }) => project.id),
        )
      : undefined
    return {
      ProjectList: rows.map(({ project, staff }): ProjectRow => ({
        id: project.id,
        project_name: project.name,
        status: project.isFinished ? PROJECT_STATUS.finished : PROJECT_STATUS.inProgress,
        is_enabled: project.isEnabled ? 1 : 0,
        sort_id: project.sort,
        profit_sum: profits && fromCents(profits.get(project.id)),
        employee_count: staff,
        begin_date: project.beginDate ?? '',
        end_date: project.endDate ?? '',
        add_time: project.createdAt,
      })),
    }
  },
})
