/** The cards of the stock tab, one for each spec that has something to show. */
import type { ShownCard } from '@/app/ui/detail/cards'
import { sumQuantities } from '@/domain/quantity'
import { isPositive } from '@/domain/values'
import type { SpecOption } from '@/protocol/stock/goods'

export interface StockCard extends Pick<ShownCard, 'title' | 'head'> {
  /** Each is two labels with their values, side by side. */
  lines: Record<string, string>[]
}

const nameOf = (option: SpecOption) => option.spec_names || option.unit_name || '--'
const placeLine = (name = '', quantity = '') => ({ '仓库:': name || '--', '库存:': quantity || '0' })

export function distributionCards(options: SpecOption[]): StockCard[] {
  return options.flatMap((option) => {
    const held = option.warehouse_stock.filter(({ stock_num }) => isPositive(stock_num))
    if (held.length === 0) return []
    const total = sumQuantities(held.map(({ stock_num }) => stock_num))
    return {
      title: `规格: ${nameOf(option)}`,
      head: [{ label: '合计:', value: total.round(2).toFixed(), tone: 'primary' }],
      lines: held.map(({ warehouse_name, stock_num }) => placeLine(warehouse_name, stock_num)),
    }
  })
}

export function limitCards(options: SpecOption[]): StockCard[] {
  return options.flatMap((option) => {
    const { stock_min, stock_max } = option.stock_config
    const lines = [{ '最低库存量:': stock_min || '--', '最高库存量:': stock_max || '--' }]
    return stock_min || stock_max ? { title: `规格: ${nameOf(option)}`, head: [], lines } : []
  })
}

export function initialCards(options: SpecOption[]): StockCard[] {
  return options
    .filter(({ stock_num, warehouse_id }) => stock_num || warehouse_id)
    .map((option) => ({ title: nameOf(option), head: [], lines: [placeLine(option.warehouse_name, option.stock_num)] }))
}
