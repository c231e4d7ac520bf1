import { WORK_STATUS } from '@/domain/employees'
import type { EmployeeRow } from '@/protocol/company/employees'

export const WORK_STATUSES = [
  { label: '在职', value: WORK_STATUS.employed },
  { label: '离职', value: WORK_STATUS.left },
]

export const workStatusOf = ({ status }: EmployeeRow) => (status === WORK_STATUS.employed ? '在职' : '离职')

export const PAYMENT_NOTE = '说明：收款信息在员工报销转为支出、提取备用金或者工资发放的时候显示。'
