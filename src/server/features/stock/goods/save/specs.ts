/** From the spec groups and options of a form to those that are stored. Groups and items keep their ids. */
import { problemOfVariantCount, type StoredSpecGroup } from '@/domain/goods'
import { postedOption, type PostedOption, type ProductForm } from '@/protocol/stock/goods'
import { refuse } from '@/server/db/refusal'
import { pair, refuseRepeats } from './pairing'

type PostedGroup = ProductForm['spec_list'][number]

export interface Spec {
  specIds: string
  specNames: string
  option: PostedOption
}

interface Specs {
  groups: StoredSpecGroup[]
  specs: Spec[]
}

interface Named {
  id: number | null
  name: string
}

const sameId = (posted: Named, stored: Named) => posted.id === stored.id
const sameName = (posted: Named, stored: Named) => posted.name === stored.name

/** An id that is not the product's own, such as one from the spec library, makes a new group or item. */
function identified(posted: PostedGroup[], stored: StoredSpecGroup[], newId: () => number) {
  const groups = pair(posted, stored, [sameId, sameName])
  const items = pair(
    posted.flatMap(({ item }) => item),
    stored.flatMap((group) => group.items),
    [sameId, sameName],
  )
  return posted.map((group) => ({
    id: groups.get(group)?.id ?? newId(),
    name: group.name,
    items: group.item.map((item) => ({ id: items.get(item)?.id ?? newId(), name: item.name, postedId: item.id })),
  }))
}

type Item = ReturnType<typeof identified>[number]['items'][number]

function checkGroups(groups: PostedGroup[]): void {
  if (groups.length === 0) refuse('多规格产品请先添加规格')
  for (const { name, item } of groups) {
    if (name === '') refuse('规格名称不能为空')
    if (item.length === 0 || item.some((each) => each.name === '')) refuse(`请填写规格“${name}”的规格项`)
    refuseRepeats(
      '规格项',
      item.map((each) => each.name),
    )
  }
  refuseRepeats(
    '规格',
    groups.map(({ name }) => name),
  )
  const excess = problemOfVariantCount(groups)
  if (excess) refuse(excess)
}

function severalSpecs({ spec_list, spec_options }: ProductForm, stored: StoredSpecGroup[], newId: () => number): Specs {
  checkGroups(spec_list)
  if (spec_options.length === 0) refuse('多规格产品请先添加规格')
  const groups = identified(spec_list, stored, newId)
  const combinations = groups
    .reduce<Item[][]>((partials, { items }) => partials.flatMap((each) => items.map((item) => [...each, item])), [[]])
    .map((items) => ({
      postedIds: items.every(({ postedId }) => postedId) ? items.map(({ postedId }) => postedId).join() : null,
      specIds: items.map(({ id }) => id).join(),
      specNames: items.map(({ name }) => name).join('+'),
    }))
  const found = pair(spec_options, combinations, [
    (option, { postedIds }) => option.spec_ids === postedIds,
    (option, { specNames }) => option.spec_names === specNames,
  ])
  const specs = spec_options.map((option) => {
    const { specIds, specNames } = found.get(option) ?? refuse(`规格“${option.spec_names}”重复，或不在规格项中`)
    return { specIds, specNames, option }
  })
  refuseRepeats(
    '规格',
    specs.map(({ specNames }) => specNames),
  )
  return {
    groups: groups.map((group) => ({ ...group, items: group.items.map(({ id, name }) => ({ id, name })) })),
    specs,
  }
}

export function specsOf(form: ProductForm, stored: StoredSpecGroup[], newId: () => number): Specs {
  if (form.spec_mode) return severalSpecs(form, stored, newId)
  const [option = postedOption.parse({}), ...others] = form.spec_options
  if (others.length > 0) refuse('单规格产品只能有一个规格')
  return { groups: [], specs: [{ specIds: '', specNames: option.spec_names, option }] }
}
