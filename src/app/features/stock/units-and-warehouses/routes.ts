import { definePages, page } from '@/app/core/pages'

declare module '@/app/platform/address' {
  interface PageQueries {
    addErpUnit: MayTake<'unit_id'>
    addErpWarehouse: MayTake<'warehouse_id'>
  }
}

const list = () => import('./EntryList.vue')
const picker = () => import('./EntryPicker.vue')

export default definePages({
  erpUnit: page(list, { kind: 'unit' }),
  erpWarehouse: page(list, { kind: 'warehouse' }),
  commonSelectErpUnit: page(picker, { kind: 'unit' }),
  commonSelectWarehouse: page(picker, { kind: 'warehouse' }),
  addErpUnit: page(() => import('./UnitForm.vue')),
  addErpWarehouse: page(() => import('./WarehouseForm.vue')),
  selectMultiErpUnit: page(() => import('./ViceUnitsPage.vue')),
})
