/** The cashier report's own sums: each employee's takings by account, and the turnover. */
import { formatSum, readFigure } from '@/app/ui/report/figure'
import { sumMoney } from '@/domain/money'
import type { Takings } from '@/protocol/reports/finance-reports'

/** By an account's place in the book, so that it has the same colour on every card. */
const PALETTE = '#52C41A #1989FA #722ED1 #FA8C16 #EB2F96 #13C2C2 #666666 #F5222D #A0D911 #2F54EB'.split(' ')

const sumOf = (figures: (string | undefined)[]) => formatSum(sumMoney(figures.map(readFigure)))
const isZero = (figure: string | undefined) => readFigure(figure).eq(0)

export function takingsOf({ pay_account_list = [], employee_list = [] }: Partial<Takings>) {
  const staffList = employee_list.flatMap(({ name, data }) => {
    const cells = pay_account_list
      .map((account, place) => ({ name: account.name, color: PALETTE[place % PALETTE.length], ...data[account.id] }))
      .filter(({ amount }) => !isZero(amount))
    const total = sumOf(cells.map(({ amount }) => amount))
    if (isZero(total)) return []
    return {
      name,
      avatarText: [...name][0] ?? '',
      total,
      fee: sumOf(cells.map(({ fee }) => fee)),
      accounts: cells.map((cell) => ({ ...cell, fee: readFigure(cell.fee).gt(0) ? cell.fee : '' })),
    }
  })
  return { turnover: sumOf(staffList.map(({ total }) => total)), staffList }
}
