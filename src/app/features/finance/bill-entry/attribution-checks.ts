import { settingRow } from '@/app/ui/form/setting-rows'
import type { BillValues } from './bill-values'

const ROWS = {
  handler: { setting: 'sponsor', message: '经手人不能为空' },
  project: { setting: 'project', message: '项目不能为空' },
  department: { setting: 'department', message: '部门不能为空' },
} as const

/** The checks of handler, project and department, by default in the order of their rows. */
export function attributionChecks(
  values: BillValues,
  order: (keyof typeof ROWS)[] = ['handler', 'project', 'department'],
) {
  return order.map((row) => settingRow(ROWS[row].setting).check(() => values[row]?.id, ROWS[row].message))
}
