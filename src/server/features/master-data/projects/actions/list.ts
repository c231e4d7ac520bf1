import { and, eq, gte, isNull, lte, or } from 'drizzle-orm'
import { PROJECT_STATUS } from '@/domain/master-data'
import { fromCents } from '@/domain/money'
import type { ParsedRequestOf } from '@/protocol/declare'
import { projectActions, type ProjectRow } from '@/protocol/master-data/projects'
import type { Condition } from '@/server/db/book'
import { containing } from '@/server/db/search'
import { projects } from '@/server/db/tables/master-data'
import { can } from '@/server/engines/access'
import { offeredForClaim } from '@/server/engines/settings'
import { figuresBy } from '@/server/features/reports/statistics'
import { action } from '@/server/http/action'
import { projectFields, projectPage } from '../projects'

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
    const rows = projectPage(
      caller,
      request,
      and(projectFilter(request), offeredForClaim(caller, request.add_type, 'project', projects.id)),
    )
    const showsProfit = !request.is_selector && can(caller, 'project_list', 'viewfinanceinfo')
    const ids = rows.map(({ id }) => id)
    const figuresOf = showsProfit ? figuresBy(caller, 'projectId', ids) : undefined
    return {
      ProjectList: rows.map((project): ProjectRow => {
        const figures = figuresOf?.(project.id)
        return {
          ...projectFields(project),
          profit_sum: figures && fromCents(figures.income - figures.expenditure),
          employee_count: project.staffCount,
        }
      }),
    }
  },
})
