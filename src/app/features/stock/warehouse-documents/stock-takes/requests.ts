import { postHttp } from '@/app/core/http'
import { StockServiceUrl } from '@/domain/services'
import type { StockTakeLineInfo } from '@/protocol/stock/stock-takes'
import { tracksSerials } from './counts'

export const loadStockTake = (checkId: string) => postHttp(StockServiceUrl, { action: 'GetCheckInfo', checkId })

/** Every stored line is booked; those that are sent say which serial numbers were found. */
export function postStockTake(checkId: string, lines: readonly StockTakeLineInfo[]) {
  const finds = lines.map((line) => ({
    id: line.id,
    serial_sn: tracksSerials(line) ? JSON.stringify(line.serial_sn) : undefined,
  }))
  return postHttp(StockServiceUrl, { action: 'CheckPosting', checkId, product_list: JSON.stringify(finds) })
}
