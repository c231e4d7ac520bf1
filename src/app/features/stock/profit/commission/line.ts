import { subjectOf, type Subject } from '@/app/features/tools/pickers'
import { atRate, rateOf } from '@/domain/commission'
import { named, type Named } from '@/domain/master-data'
import { toMoney, type Money } from '@/domain/money'
import { isPositive } from '@/domain/values'
import type { CommissionLine } from '@/protocol/stock/profit'

export interface Line {
  employee?: Named
  subject?: Subject
  amount: string
  rate: string
}

export function lineOf(line: CommissionLine): Line {
  const employee = named(line.sale_employee_id, line.real_name)
  return { employee, subject: subjectOf(line), amount: line.commission_amount, rate: line.commission_rate }
}

/** Amount and rate follow each other, unless what was typed, or the base, is not above 0. */
export function withAmount(line: Line, amount: string, base: Money): Line {
  return { ...line, amount, rate: isPositive(base) && isPositive(amount) ? toMoney(rateOf(amount, base)) : line.rate }
}

export function withRate(line: Line, rate: string, base: Money): Line {
  return { ...line, rate, amount: isPositive(base) && isPositive(rate) ? toMoney(atRate(base, rate)) : line.amount }
}

export function employeeList(lines: readonly Line[]): string {
  return JSON.stringify(
    lines.map(({ employee, subject, amount, rate }) => ({
      sale_employee_id: employee?.id ?? '',
      id: employee?.id ?? '',
      real_name: employee?.name ?? '',
      commission_rate: rate || '0.00',
      commission_amount: amount || '0.00',
      category_id: subject?.id ?? '',
      category_id2: subject?.child?.id ?? '',
      category_name: subject?.name ?? '',
      category_name2: subject?.child?.name ?? '',
    })),
  )
}
