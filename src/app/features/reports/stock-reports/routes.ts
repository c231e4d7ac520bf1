import { definePages, page } from '@/app/core/pages'

const cardList = () => import('./cards/CardListPage.vue')
const ranking = () => import('./rankings/RankingPage.vue')

export default definePages({
  erp_product_sales_rank: page(cardList, { of: 'sales' }),
  erp_product_purchase_rank: page(cardList, { of: 'purchases' }),
  erp_product_in_stock_report: page(cardList, { of: 'inbound' }),
  erp_product_out_stock_report: page(cardList, { of: 'outbound' }),
  erp_sales_refund_report: page(cardList, { of: 'returns' }),
  erp_sales_customer_rank: page(ranking, { of: 'customers' }),
  erp_sales_employee_rank: page(ranking, { of: 'employees' }),
  erp_commission_employee_rank: page(ranking, { of: 'commission' }),
  erp_purchase_employee_rank: page(ranking, { of: 'suppliers' }),
  erp_product_statistics_report: page(() => import('./product-statistics/ProductStatisticsPage.vue')),
})
