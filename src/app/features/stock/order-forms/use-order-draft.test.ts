import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { DELIVERY_MODE, ORDER_MODE, ORDER_STATE } from '@/domain/orders'
import { useOrderDraft } from './use-order-draft'

vi.mock('@/app/core/http', () => ({ postHttp: () => new Promise(() => {}) }))

test('an order that is opened and saved goes back as it came, each of its fields', () => {
  const entered = {
    order_status: ORDER_STATE.Intent,
    payee_id: 1,
    payee_name: '星河商贸',
    order_no: 'XS-7',
    order_name: '秋季补货',
    date: '2025-09-08',
    project_id: 2,
    project_name: '南城店',
    department_id: 3,
    department_name: '销售部',
    channel_source_id: 4,
    channel_source_name: '展会',
    employee_list: [{ id: 5, real_name: '林晓' }],
    warehouse_id: 6,
    warehouse_name: '主仓',
    remark: '内部备注',
    remark_print: '打印备注',
    order_mode: ORDER_MODE.Typed,
    carriage: '12.00',
    total_amount_text: '345.00',
    order_text: '<p>合同</p>',
    delivery_type: DELIVERY_MODE.PickedUp,
    delivery_time: '2025-09-10',
    delivery_address: '一号路',
    delivery_area_name_arr: ['浙江省', '杭州市'],
    delivery_area_code_arr: ['330000', '330100'],
    customer_name: '周宁',
    customer_mobile: '13800000001',
    consignee: '何平',
    consignee_mobile: '13800000002',
  }
  const draft = effectScope().run(() => useOrderDraft('sale', 8))

  draft?.fill({ ...entered, product_list: [], attribute_list: [], attach_list: [] }, 'edit')

  expect(draft?.tradeFields()).toMatchObject({
    ...entered,
    employee_list: JSON.stringify(entered.employee_list),
    delivery_area_name_arr: JSON.stringify(entered.delivery_area_name_arr),
    delivery_area_code_arr: JSON.stringify(entered.delivery_area_code_arr),
  })
})
