/** How the two payment apps label a bill's fields, in order of preference, common misreadings included. */

export const SCREEN_FIELDS = ['merchant', 'pay_type', 'amount', 'date', 'trade_no', 'remark'] as const

export type ScreenField = (typeof SCREEN_FIELDS)[number]

export interface ScreenLayout {
  tag: string
  labels: Record<ScreenField, readonly string[]>
  /** A transfer has no merchant row; this title names the other side. */
  transferTitle?: RegExp
}

export const SCREEN_LAYOUTS = {
  wx: {
    tag: 'wx',
    labels: {
      merchant: ['商户全称', '收款方全称', '商户', '收款方', '商家'],
      pay_type: ['支付方式', '付款方式', '支付万式'],
      amount: ['支付金额', '总金额', '金额'],
      date: ['支付时间', '交易时间', '转账时间'],
      trade_no: ['交易单号', '转账单号'],
      remark: ['商品', '商品说明', '备注', '充值说明', '转账说明'],
    },
    transferTitle: /^(?:微信)?转账[-—–·]?(?:转?给|来自)(.{1,20})$/,
  },
  ali: {
    tag: 'ali',
    labels: {
      merchant: ['商家', '商户全称', '收款方', '收款方全称', '还款到'],
      pay_type: ['付款方式', '支付方式'],
      amount: ['付款金额', '支付金额', '金额'],
      date: ['创建时间', '付款时间', '交易时间', '支付时间'],
      trade_no: ['商家订单号', '订单号', '交易单号'],
      remark: ['服务详情', '服务洋情', '商品说明', '备注', '充值说明', '商品'],
    },
  },
} satisfies Record<string, ScreenLayout>
