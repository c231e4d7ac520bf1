/** The filters that a page's address may set beforehand. A product is set in no other way. */
import { shallowRef } from 'vue'
import { warehouse } from '@/app/features/tools/pickers'
import { usePage } from '@/app/platform/page'
import type { Filter } from '@/app/ui/list/filter'
import type { Named } from '@/domain/master-data'
import { isBlankOrZero } from '@/domain/values'

const named = (id?: string, name = ''): Named | undefined => (isBlankOrZero(id) ? undefined : { id: Number(id), name })

export function usePresets<Fields extends object>(productFields: (product: Named) => Fields) {
  const { query } = usePage<'erpGoodsStockBalance' | 'erpGoodsStockFlow' | 'erpGoodsSnManage'>()
  const chosen = shallowRef(named(query.product_id, query.product_name))
  const product: Filter<Partial<Fields>> = {
    row: () => false,
    fields: () => (chosen.value ? productFields(chosen.value) : {}),
    summary: () => [chosen.value?.name],
    label: '产品',
    clear: () => void (chosen.value = undefined),
  }
  const place = warehouse()
  place.value.value = named(query.warehouse_id, query.warehouse_name)
  return { product, place, isPreset: Boolean(chosen.value ?? place.value.value) }
}
