import { settingRow } from '@/app/ui/form/setting-rows'
import type { BillValues } from './bill-values'

/** The checks of handler, project and department, in the order of their rows. */
export function attributionChecks(values: BillValues) {
  return [
    settingRow('sponsor').check(() => values.handler?.id, '经手人不能为空'),
    settingRow('project').check(() => values.project?.id, '项目不能为空'),
    settingRow('department').check(() => values.department?.id, '部门不能为空'),
  ]
}
