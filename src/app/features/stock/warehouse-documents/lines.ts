import { pickKeys } from '@/domain/records'
import type { LineGoods } from '@/protocol/stock/lines'

/** A line of either form. Only one that was loaded has a `lineId`. */
export interface FormLine extends LineGoods {
  lineId?: number
  remark: string
}

/** What either save says of a line's goods. */
export function postedLine(line: FormLine) {
  return {
    id: String(line.lineId ?? 0),
    ...pickKeys(line, ['product_id', 'product_name', 'spec_ids', 'spec_names', 'unit']),
    ...pickKeys(line, ['allow_decimal', 'is_serial_number', 'remark']),
  }
}

export const specAndUnit = ({ spec_names, unit }: LineGoods) => [spec_names, unit]
