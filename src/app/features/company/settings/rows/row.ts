/** The rows of the settings pages. A row gives only the words; their values are the schema's, in its order. */
import type { Choice } from '@/app/ui/controls/choice'
import { BOOK_CHOICES, USER_CHOICES } from '@/domain/settings'

const SCHEMA = { ...BOOK_CHOICES, ...USER_CHOICES }

export type SettingKey = keyof typeof SCHEMA
export type SettingValues = Partial<Record<SettingKey, Choice['value']>>

export interface Row {
  look: 'radio' | 'segments'
  label: string
  controls: { key: SettingKey; options: Choice[] }[]
  note?: string
}

export const YES_NO = ['是', '否']

export function optionsOf(key: SettingKey, labels: string[]): Choice[] {
  return SCHEMA[key].values.flatMap((value, index) => (labels[index] ? { label: labels[index], value } : []))
}

export function radio(key: SettingKey, label: string, labels = YES_NO, note?: string): Row {
  return { look: 'radio', label, controls: [{ key, options: optionsOf(key, labels) }], note }
}

/** One or more switches side by side. */
export function segments(label: string, switches: [SettingKey, string[]][], note?: string): Row {
  const controls = switches.map(([key, labels]) => ({ key, options: optionsOf(key, labels) }))
  return { look: 'segments', label, controls, note }
}

/** By which time a list of bills is sorted, and which way. */
export function billSort(
  list: 'account' | 'total_flow' | 'receivable_payable_cancellation',
  label: string,
  note: string,
) {
  const switches: [SettingKey, string[]][] = [
    [`${list}_sort_field`, ['录入时间', '账单时间']],
    [`${list}_sort_type`, ['从新到旧', '从旧到新']],
  ]
  return segments(label, switches, note)
}
