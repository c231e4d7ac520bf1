import { fieldTabs } from '@/app/ui/list/tools'
import { SERIAL_STATUS, SERIAL_STATUS_NAMES } from '@/domain/stock'
import type { SerialRow } from '@/protocol/stock/serials'

export const isUsed = ({ status }: SerialRow) => status === SERIAL_STATUS_NAMES[SERIAL_STATUS.Used]

export const statusTone = (serial: SerialRow) => (isUsed(serial) ? 'muted' : 'danger')

export function statusTabs(reloadsAgain = false) {
  const states = Object.values(SERIAL_STATUS).map((value) => ({ label: SERIAL_STATUS_NAMES[value], value }))
  return fieldTabs('status', [{ label: '全部', value: undefined }, ...states], undefined, { reloadsAgain })
}

/** A unit alone is not worth a line. */
export const specAndUnit = ({ spec_names, unit }: SerialRow) =>
  spec_names && [spec_names, unit].filter(Boolean).join('/')

export const SERIAL_OR_PRODUCT = '请输入序列号/产品名称'
