import { radio, YES_NO } from '../rows/row'

const PROFIT_NOTE = [
  '注:权责发生制又称“应收应付制”。它是以本期会计期间发生的费用和收入是否应计入本期损益为标准，处理有关经济业务的一种制度。',
  '收付实现制是以款项的实际收付为标准来处理经济业务，确定本期收入和费用，计算本期盈亏的会计处理基础。',
].join('\n')

export const GENERAL_ROWS = [
  radio('amount_thounsand_symbol', '金额是否显示千位符:', YES_NO, '注:开启时金额将显示千位符，如123,456.00'),
  radio(
    'receivable_payable_hide_zero',
    '应收应付不显示期末余额为0:',
    YES_NO,
    '注:包括应收、应付、预收、预付、借款等，开启时默认不显示期末余额为0的往来单位',
  ),
  radio(
    'receivable_payable_balance_minus',
    '应收应付余额是否可以为负数:',
    YES_NO,
    '注:开启时添加应收应付的时候，余额可以为负数',
  ),
  radio(
    'income_expenditure_offset_receivable_payable',
    '收入支出是否默认抵消应收应付:',
    YES_NO,
    '注:添加收入支出的时候，是否默认抵消应收应付款（往来单位有应收应付余额时）',
  ),
  radio(
    'project_include_inoutbound',
    '项目统计是否含其它出入库:',
    ['包含', '不包含'],
    '注:开启时项目财务统计、预算管理将同时统计其它出入库金额',
  ),
  radio('profit_statistics_mode', '利润报表统计模式:', ['权责发生制', '收付实现制'], PROFIT_NOTE),
  radio(
    'project_detail_show_type',
    '项目财务明细默认显示方式:',
    ['交易日期', '支付日期'],
    '注:项目财务明细默认按"交易日期"或"支付日期"显示',
  ),
  radio(
    'amount_prefix_currency_symbol',
    '金额前是否显示货币符号:',
    ['显示', '不显示'],
    '注:开启时金额前是否显示货币符号, 如 ￥123.45',
  ),
  radio('to_audit_balance_counted', '新增待审核账单是否计入余额:', ['不计入', '计入'], '注:开启时待审核账单不计入余额'),
]

export const DUPLICATE_ROWS = [
  radio('is_duplicate_bill_judgment', '是否判断重复订单:', YES_NO, '注:开启时录入收入/支出账单时判断是否重复'),
]

/** A criterion's code is its place in this list. */
export const DUPLICATE_CRITERIA = ['金额', '账单日期', '往来单位', '支付账户', '项目', '部门', '经手人', '类别']
