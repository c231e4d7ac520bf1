import { picked } from '@/app/ui/list/filters'
import { usePicker, type OpenPicker } from '@/app/ui/picker/channel'
import type { PickedGoods } from './answers'

export async function chooseOneGoods(pick: OpenPicker): Promise<PickedGoods | undefined> {
  const answer = await pick('commonSelectGoods', { returnType: 'goods_type', select_mode: 'single' })
  return answer?.goods_list[0]
}

type Goods = Pick<PickedGoods, 'product_id' | 'product_name' | 'spec_ids' | 'spec_names'>

interface GoodsFilterOptions<Fields> {
  label?: string
  placeholder?: string
  /** The product's name by default. */
  text?(goods: Goods): string
  fields(goods: Goods): Fields
}

/** The row of a search drawer that holds one product in one spec. Call it in a component's setup. */
export function goodsFilter<Fields extends object>(options: GoodsFilterOptions<Fields>) {
  const pick = usePicker()
  return picked<Goods, Fields>({
    label: '产品',
    text: (goods) => goods.product_name,
    ...options,
    pick: () => chooseOneGoods(pick),
  })
}
