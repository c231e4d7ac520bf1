/** What the project pages have in common. */
import { PROJECT_STATUS } from '@/domain/master-data'
import type { ProjectFields } from '@/protocol/master-data/projects'

export const TABS = { base: '基本信息', staff: '负责员工' }

export const STATUSES = [
  { label: '进行中', value: PROJECT_STATUS.inProgress },
  { label: '完成', value: PROJECT_STATUS.finished },
]

export function statusLook({ status }: ProjectFields) {
  return status === PROJECT_STATUS.inProgress
    ? ({ status: '进行中', statusTone: 'danger' } as const)
    : ({ status: '完成', statusTone: 'primary' } as const)
}
