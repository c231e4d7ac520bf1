/** Rows that the book's settings show or hide, and may require. */
import { getGlobalUserSetting } from '@/app/core/session'
import type { UserSetting } from '@/domain/settings'
import { isBlankOrZero } from '@/domain/values'
import type { Check } from '../operation/checks'

type RowOf<Key> = Key extends `is_${infer Row}_required` ? Row : never
type SettingRowName = RowOf<keyof UserSetting>

export interface SettingRow {
  shown: boolean
  required: boolean
  /** Refuses an empty value while the row is shown and required. */
  check(value: () => unknown, message: string): Check
}

/** A row that has no switch for showing it, such as the counterparty, is always shown. */
export function settingRow(name: SettingRowName): SettingRow {
  return switchedRow(name, `is_${name}_show`)
}

/** Reimbursements have switches of their own for showing these two rows. */
export function reimbursementRow(name: 'payee' | 'project'): SettingRow {
  return switchedRow(name, `is_reimbursement_${name}_show`)
}

function switchedRow(name: SettingRowName, showSwitch: string): SettingRow {
  const setting = getGlobalUserSetting()
  const switches = new Map<string, unknown>(Object.entries(setting ?? {}))
  const shown = setting !== undefined && Number(switches.get(showSwitch) ?? 1) !== 0
  const required = shown && Number(setting[`is_${name}_required`]) === 1
  return { shown, required, check: (value, message) => [() => required && isBlankOrZero(value()), message] }
}
