import type { ChosenViceUnit } from '@/app/features/tools/pickers'
import { bit } from '@/domain/bit'
import { isPositive } from '@/domain/values'

export function viceUnitOf({ name, ratio, is_default }: Partial<ChosenViceUnit> = {}): ChosenViceUnit {
  return { name: name ?? '', ratio: String(ratio ?? ''), is_default: bit(Number(is_default) === 1) }
}

/** Where the caller's text gives none, the page starts with a blank one. */
export function viceUnitsIn(json: string | undefined): ChosenViceUnit[] {
  try {
    const given: unknown = JSON.parse(json || '[]')
    if (Array.isArray(given) && given.length > 0) return given.map(viceUnitOf)
  } catch (error) {
    console.warn('解析副单位列表失败', error)
  }
  return [viceUnitOf()]
}

export function viceUnitProblem(units: readonly ChosenViceUnit[]): string | undefined {
  for (const [index, { name, ratio }] of units.entries()) {
    if (name === '') return `请选择第${index + 1}个副单位的产品单位`
    if (!isPositive(ratio)) return `请填写第${index + 1}个副单位的换算倍数`
  }
  return undefined
}
