import type { MenuItem, Tile } from '@/app/core/menu'
import type { PageLink } from '@/app/platform/address'
import { M_CUSTOMER_TYPE, M_FLOW_TYPE, M_PRODUCT_TYPE } from '@/domain/codes'

/** Here `module` names the module whose "add" right is needed. */
export type QuickEntry = Tile & Pick<MenuItem, 'module'> & PageLink

export interface QuickMenu {
  title: string
  large: readonly QuickEntry[]
  small: readonly QuickEntry[]
  /** Whether a tap without the right leaves the popup open. */
  staysOpenWhenDenied: boolean
}

const NO_PRESET = { detail_type: '', detail_id: '', detail_name: '' }

export const QUICK_BILLS: QuickMenu = {
  title: '快速记账',
  staysOpenWhenDenied: false,
  large: [
    {
      name: '收入记账',
      icon: 'ri-money-cny-circle-fill',
      tone: 'success',
      module: 'income_list',
      page: 'addIncomeBill',
      query: { id: 0 },
    },
    {
      name: '支出记账',
      icon: 'ri-shopping-bag-4-fill',
      tone: 'danger',
      module: 'expenditure_list',
      page: 'addSpendBill',
    },
    { name: '更多记账', icon: 'ri-apps-2-add-fill', tone: 'primary', page: 'addMoreBill' },
  ],
  small: [
    {
      name: '应收记账',
      icon: 'ri-hand-coin-fill',
      tone: 'primary',
      module: 'receivable_list',
      page: 'addReceivablePayBill',
      query: { flow_type: M_FLOW_TYPE.Receivable, ...NO_PRESET },
    },
    {
      name: '应付记账',
      icon: 'ri-secure-payment-fill',
      tone: 'warning',
      module: 'payable_list',
      page: 'addReceivablePayBill',
      query: { flow_type: M_FLOW_TYPE.Payable, ...NO_PRESET },
    },
    {
      name: '收回应收款',
      icon: 'ri-inbox-archive-fill',
      tone: 'teal',
      module: 'receivable_list',
      page: 'addPreReceivablePayCheck',
      query: { add_type: M_CUSTOMER_TYPE.Receive_Debt, ...NO_PRESET },
    },
    {
      name: '偿还应付款',
      icon: 'ri-inbox-unarchive-fill',
      tone: 'purple',
      module: 'payable_list',
      page: 'addPreReceivablePayCheck',
      query: { add_type: M_CUSTOMER_TYPE.Pay_Debt, ...NO_PRESET },
    },
  ],
}

export const QUICK_STOCK: QuickMenu = {
  title: '快速进销存',
  staysOpenWhenDenied: true,
  large: [
    {
      name: '新增销售单',
      icon: 'ri-shopping-bag-3-fill',
      tone: 'primary',
      module: 'stock_sale_list',
      page: 'addSalesOrder',
    },
    {
      name: '新增采购单',
      icon: 'ri-shopping-cart-2-fill',
      tone: 'success',
      module: 'stock_purchase_list',
      page: 'addPurchaseOrder',
    },
    {
      name: '新增产品',
      icon: 'ri-box-3-fill',
      tone: 'warning',
      module: 'stock_product_list',
      page: 'addGoods',
      query: { product_type: M_PRODUCT_TYPE.Normal },
    },
  ],
  small: [
    {
      name: '其他入库',
      icon: 'ri-import-fill',
      tone: 'teal',
      module: 'stock_inbound_list',
      page: 'addOtherInboundOrder',
    },
    {
      name: '其它出库',
      icon: 'ri-export-fill',
      tone: 'purple',
      module: 'stock_outbound_list',
      page: 'addOtherOutboundOrder',
    },
    { name: '库存盘点', icon: 'ri-survey-fill', tone: 'warning', module: 'stock_check', page: 'addErpGoodsStockPan' },
    {
      name: '库存调拨',
      icon: 'ri-swap-fill',
      tone: 'primary',
      module: 'stock_allocation',
      page: 'addErpGoodsStockTransfer',
    },
  ],
}
