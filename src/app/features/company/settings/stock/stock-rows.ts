import { optionsOf, radio, segments, YES_NO } from '../rows/row'

const ORDER_MODES = ['产品自动计算', '文本账单总额']
const ORDER_MODE_NOTE = '产品自动计算：订单金额以产品金额合计为准；文本账单总额：订单金额以文本填写的订单金额为准'
const COST_TYPES = ['按最新采购价', '加权平均采购价', '默认采购价为0']

export const TEXT_ORDER_ROWS = [
  radio('order_mode', '销售订单总额计算方式', ORDER_MODES, ORDER_MODE_NOTE),
  radio('purchase_order_mode', '采购订单总额计算方式', ORDER_MODES, ORDER_MODE_NOTE),
]

export const GENERAL_ROWS = [
  radio('product_selector_default_type', '开单选择产品默认选择', ['产品', '服务'], '开单选择产品时默认选择产品或服务'),
  radio('select_product_show_zero', '开单选择产品显示零库存', ['显示', '不显示'], '开单选择产品是否显示零库存产品'),
  radio('select_product_repeat', '开单允许选择重复产品', ['允许', '不允许']),
  radio('inventory_in_out', '出/入库操作', ['需要', '不需要']),
  segments(
    '产品默认排序方式',
    [
      ['product_sort_field', ['产品ID', '序号']],
      ['product_sort_type', ['倒序', '正序']],
    ],
    '产品列表默认排序字段设置',
  ),
  radio('sales_inventory_mode', '销售单增减库存', ['减库存', '不减库存'], '选择不减库存时，开单将不产生库存流水'),
  radio('sales_minus', '销售负库存开单', YES_NO, '开启时，无库存时可开单'),
  radio('sale_get_last_price', '销售获取上次的价格'),
  radio('purchase_inventory_mode', '采购单增减库存', ['增库存', '不增库存'], '选择不增库存时，开单将不产生库存流水'),
  radio('purchased_sync_price', '采购进货同步更新产品采购价', YES_NO, '采购进货成交后是否同步更新产品采购价'),
  radio(
    'is_sync_last_payee_employee',
    '同步上一个订单员工',
    YES_NO,
    '开单选择往来单位，自动同步上一个订单是哪一个员工',
  ),
  radio('profit_include_tax', '成本利润核算是否含税', ['含税', '不含税'], '含税时成本利润核算收入将包含税额'),
  radio('sales_order_cost_type', '销售订单采购成本', COST_TYPES, '销售订单产品的默认采购价'),
  radio('outbound_order_cost_type', '其它出库订单采购成本', COST_TYPES, '其它出库订单产品的默认采购价'),
  radio('minus_stock_is_stat', '负库存统计在库存余额中', ['统计', '不统计'], '负库存产品是否统计在库存余额中'),
  radio(
    'serial_number_repeat_range',
    '序列号重复判断范围',
    ['所有(含已出库)', '在库'],
    '序列号重复判断范围为"在库"时，添加序列号时仅判断是否与在库的序列号重复',
  ),
]

const PLACES = { placeholder: '请选择精确小数点位', labels: ['2位', '4位', '6位', '8位'] }
const ROUNDING = { placeholder: '请选择小数点保留方式', labels: ['四舍五入', '进一', '退一'] }

export const DECIMAL_ROWS = (
  [
    { key: 'product_decimal_point', label: '产品单价精确小数点位:', ...PLACES },
    { key: 'product_quantity_decimal_point', label: '产品数量精确小数点位:', ...PLACES },
    { key: 'product_decimal_point_type', label: '小数点保留设置方式:', ...ROUNDING },
  ] as const
).map(({ labels, ...row }) => ({ ...row, options: optionsOf(row.key, labels) }))
