/** Which rows the forms show, and which of them must be filled. */
import { radio, YES_NO, type Row, type SettingKey } from '../rows/row'

type HidableBy<Key> = Key extends `is_${infer Name}_show`
  ? `is_${Name}_required` extends SettingKey
    ? Name
    : never
  : never

const required = (key: SettingKey) => radio(key, '是否必填')
const hidable = (name: HidableBy<SettingKey>) => [radio(`is_${name}_show`, '是否显示'), required(`is_${name}_required`)]

interface DataTab {
  notice?: string
  /** By caption. */
  sections: Record<string, Row[]>
}

export const DATA_TABS = {
  finance: {
    notice: undefined,
    sections: {
      往来单位: [required('is_payee_required')],
      项目: hidable('project'),
      部门: hidable('department'),
      发票: hidable('invoice'),
      经手人: hidable('sponsor'),
      应收应付账期: [required('is_account_period_required')],
      报销转为支出: [radio('is_petty_cash_offset', '是否抵扣备用金')],
      发票号码: [required('is_invoice_no_required')],
    },
  },
  claims: {
    notice: '提示:在员工报销操作时,是否显示以下数据项等配置',
    sections: {
      往来单位: [radio('is_reimbursement_payee_show', '是否显示', ['全部', '选择我负责的单位', '不显示'])],
      项目: [radio('is_reimbursement_project_show', '是否显示', ['全部', '选择我负责的项目', '不显示'])],
    },
  },
  stock: {
    notice: '温馨提示：在录入产品操作时，是否显示以下数据项、是否为必填项。',
    sections: {
      条码: hidable('product_barcode'),
      销售税率: hidable('product_sale_tax_rate'),
      采购税率: hidable('product_purchase_tax_rate'),
      销售提成金额: hidable('product_sales_commission_amount'),
      销售提成比率: hidable('product_sales_commission_rate'),
      技术安装费金额: hidable('product_technical_installation_fee'),
      技术安装费比率: hidable('product_technical_installation_fee_rate'),
      技术安装工: hidable('product_technical_erector'),
      库存预警: hidable('product_stock_forewarn'),
      报价单: [
        radio(
          'is_show_quotation_self',
          '是否仅录入员可见',
          YES_NO,
          '选"是"时，子账号只显示本人录入的报价单；选"否"时，子账号显示公司所有人的报价单',
        ),
      ],
    },
  },
} satisfies Record<string, DataTab>
