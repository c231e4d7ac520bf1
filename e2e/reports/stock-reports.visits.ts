import { visits } from '../every-page/visits.ts'

export default visits(() => ({
  erp_product_sales_rank: {},
  erp_product_purchase_rank: {},
  erp_sales_customer_rank: {},
  erp_sales_employee_rank: {},
  erp_commission_employee_rank: {},
  erp_purchase_employee_rank: {},
  erp_product_in_stock_report: {},
  erp_product_out_stock_report: {},
  erp_product_statistics_report: {},
  erp_sales_refund_report: {},
}))
