/**
 * The product being edited. Every tab works on this one record, so none holds a stale copy. Prices and limits lie in
 * their option and an initial entry points at its option, so all of them follow it through any change of the specs.
 * What a change drops is set aside, and comes back with its spec, its unit or its mode. A change that the product's
 * stock forbids gives the reason, and leaves the draft as it was.
 */
import { M_PRODUCT_TYPE } from '@/domain/codes'
import {
  SALE_STATUS,
  UNIT_SUFFIXES,
  unitConfigs,
  type ProductType,
  type SaleStatus,
  type UnitSuffix,
} from '@/domain/goods'
import type { Named } from '@/domain/master-data'
import { keysOf, recordOf } from '@/domain/records'
import { isPositive, isBlankOrZero } from '@/domain/values'
import type { SpecOption } from '@/protocol/stock/goods'
import type { ComponentLine } from './assembly/lines'
import { newBlock, type UnitBlock } from './prices/unit-block'
import { buildSpecCombos, type Combination, type SpecGroup } from './specs/groups'
import type { InitialEntry } from './stock/entries'

type Bit = '0' | '1'

export const SPEC_MODE = { Single: 0, Multiple: 1 } as const
export type SpecMode = (typeof SPEC_MODE)[keyof typeof SPEC_MODE]

export interface Limits {
  stock_min: string
  stock_max: string
}

export interface Option extends Combination {
  /** Names it within the form, whatever its ids and names become. */
  key: number
  /** What the back end gave, which goes back with it. */
  stored: SpecOption | undefined
  blocks: Record<UnitSuffix, UnitBlock>
  /** By the name of their unit. */
  blocks_aside: Record<string, UnitBlock>
  limits: Limits
}

interface DraftViceUnit {
  name: string
  ratio: string
  is_default: number
}

/** A class by its path: the names joined by "/", and the ids from the top level down. */
export interface ChosenClass extends Named {
  ids: number[]
}

export interface Draft {
  product_type: ProductType
  product_name: string
  product_code: string
  goodsClass: ChosenClass | undefined
  unit: Named | undefined
  is_multi_unit: Bit
  vice_unit_list: DraftViceUnit[]
  supplier: Named | undefined
  status: SaleStatus
  is_serial_number: Bit
  sort_id: string
  remark: string
  description: string
  stock_count: string
  spec_mode: SpecMode
  single_spec_name: string
  spec_list: SpecGroup[]
  /** In single mode all but the first only wait for a switch back: see `optionsInUse`. */
  spec_options: Option[]
  options_aside: Option[]
  /** The key of the option that single mode last had, if that held anything. */
  single_option?: number
  is_stock_warning: Bit
  init_stock_list: InitialEntry[]
  components: ComponentLine[]
}

export function newDraft(product_type: ProductType = M_PRODUCT_TYPE.Normal): Draft {
  return {
    product_type,
    product_name: '',
    product_code: '',
    goodsClass: undefined,
    unit: undefined,
    is_multi_unit: '0',
    vice_unit_list: [],
    supplier: undefined,
    status: SALE_STATUS.On,
    is_serial_number: '0',
    sort_id: '',
    remark: '',
    description: '',
    stock_count: '0',
    spec_mode: SPEC_MODE.Single,
    single_spec_name: '',
    spec_list: [],
    spec_options: [],
    options_aside: [],
    is_stock_warning: '0',
    init_stock_list: [],
    components: [],
  }
}

let lastKey = 0

export function newOption(): Option {
  return {
    key: ++lastKey,
    stored: undefined,
    spec_ids: '',
    spec_names: '',
    identity: '',
    blocks: recordOf(UNIT_SUFFIXES, newBlock),
    blocks_aside: {},
    limits: { stock_min: '', stock_max: '' },
  }
}

export const isAssembly = (draft: Draft) => draft.product_type === M_PRODUCT_TYPE.Assembly
export const isSingle = (draft: Draft) => draft.spec_mode === SPEC_MODE.Single
export const hasStock = (draft: Draft) => isPositive(draft.stock_count)
export const optionsInUse = (draft: Draft) => (isSingle(draft) ? draft.spec_options.slice(0, 1) : draft.spec_options)
export const nameOf = (draft: Draft, option: Option) => (isSingle(draft) ? draft.single_spec_name : option.spec_names)
export const unitsOf = ({ unit, is_multi_unit, vice_unit_list }: Draft) =>
  unitConfigs({ unit: unit?.name ?? '', is_multi_unit, vice_unit_list })

/** Each combination takes the option of the same items, else one with its names that nothing else has taken. */
function optionsFor(combinations: readonly Combination[], known: readonly Option[]): Option[] {
  const free = new Set(known)
  function take(field: keyof Combination, combination: Combination) {
    const found = combination[field] ? [...free].findLast((option) => option[field] === combination[field]) : undefined
    if (found) free.delete(found)
    return found
  }
  const byItems = combinations.map((combination) => take('identity', combination))
  return combinations.map((combination, index) => ({
    ...(byItems[index] ?? take('spec_names', combination) ?? newOption()),
    ...combination,
  }))
}

function generateSpecOptions(draft: Draft) {
  const combinations = isSingle(draft)
    ? [{ spec_ids: '', spec_names: '', identity: '' }]
    : buildSpecCombos(draft.spec_list)
  const known = [...draft.options_aside, ...draft.spec_options]
  draft.spec_options = draft.unit ? optionsFor(combinations, known) : []
  const used = new Set(draft.spec_options.map(({ key }) => key))
  draft.options_aside = known.filter(({ key }) => !used.has(key))
}

export function ensureOptions(draft: Draft): void {
  if (draft.spec_options.length === 0) generateSpecOptions(draft)
}

export function setGroups(draft: Draft, groups: SpecGroup[]): void {
  for (const item of groups.flatMap((group) => group.item)) item.key ??= `new${++lastKey}`
  draft.spec_list = groups
  generateSpecOptions(draft)
}

function holdsAnything(draft: Draft, { key, stored, blocks, limits }: Option): boolean {
  const typed = [...Object.values(blocks), limits].flatMap((fields) => Object.values(fields))
  const hasEntry = draft.init_stock_list.some(({ option }) => option === key)
  return stored !== undefined || hasEntry || typed.some((value) => typeof value === 'string' && value !== '')
}

/** Puts the option that single mode had before the others. */
function restoreSingleOption(draft: Draft) {
  const isIt = ({ key }: Option) => key === draft.single_option
  const known = [...draft.spec_options, ...draft.options_aside]
  draft.spec_options = [...known.filter(isIt), ...draft.spec_options.filter((option) => !isIt(option))]
  draft.options_aside = draft.options_aside.filter((option) => !isIt(option))
}

export function changeSpecType(draft: Draft, mode: SpecMode): string | undefined {
  if (mode === draft.spec_mode) return undefined
  if (hasStock(draft)) return '产品有库存，不能切换规格模式'
  draft.spec_mode = mode
  if (isSingle(draft)) restoreSingleOption(draft)
  else {
    draft.spec_list = draft.spec_list.filter(({ name }) => name !== '')
    const [first] = draft.spec_options
    draft.single_option = first && holdsAnything(draft, first) ? first.key : undefined
    if (draft.spec_list.length > 0) generateSpecOptions(draft)
    else if (first) first.spec_names = draft.single_spec_name
  }
  ensureOptions(draft)
  return undefined
}

export function setUnit(draft: Draft, unit: Named | undefined): void {
  draft.unit = unit
  ensureOptions(draft)
}

/** A service's prices are those of its one unit, and go with it. */
export function setServiceUnit(draft: Draft, unit: Named | undefined): void {
  draft.spec_options = []
  setUnit(draft, unit)
}

/** Each unit's block moves with it, by name. */
export function setViceUnits(draft: Draft, viceUnits: DraftViceUnit[]): void {
  const [, ...before] = unitsOf(draft)
  draft.vice_unit_list = viceUnits
  const [, ...after] = unitsOf(draft)
  for (const option of [...draft.spec_options, ...draft.options_aside]) {
    for (const { suffix, unit_name } of before) option.blocks_aside[unit_name] = option.blocks[suffix]
    const blocks = { ...recordOf(UNIT_SUFFIXES, newBlock), '': option.blocks[''] }
    for (const { suffix, unit_name } of after) blocks[suffix] = { ...(option.blocks_aside[unit_name] ?? newBlock()) }
    option.blocks = blocks
  }
}

export function switchMultiUnit(draft: Draft, value: Bit): string | undefined {
  if (value === '1' && draft.is_serial_number === '1') return '已开启序列号功能，不能开启多单位'
  if (value === '0') setViceUnits(draft, [])
  draft.is_multi_unit = value
  return undefined
}

export function switchSerials(draft: Draft, value: Bit): string | undefined {
  if (value === draft.is_serial_number) return undefined
  if (value === '1' && draft.is_multi_unit === '1') return '已开启多单位功能，不能开启序列号'
  if (value === '1' && hasStock(draft)) return '产品已有库存，不能开启序列号功能'
  draft.is_serial_number = value
  return undefined
}

export const blocksInUse = (draft: Draft): UnitBlock[] =>
  optionsInUse(draft).flatMap((option) => unitsOf(draft).map(({ suffix }) => option.blocks[suffix]))

/** A blank or a zero is not applied. */
export function applyBatchSettings<Field extends string>(
  targets: readonly Record<NoInfer<Field>, string>[],
  values: Record<Field, string>,
): void {
  for (const field of keysOf(values)) {
    if (!isBlankOrZero(values[field])) for (const target of targets) target[field] = values[field]
  }
}
