import { M_ATTRIBUTE_TYPE as CHANNEL, toCode, type AttributeChannel } from '@/domain/codes'
import { CHANNEL_FILTER } from '@/domain/custom-fields'

interface ChannelChoice {
  channel_id: number
  channel_name: string
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    selectAttributeType: { answer: { return_type: 'attribute_type' } & ChannelChoice }
    addAttribute: { query: { field_id?: number }; answer: { return_type: 'refresh' } }
  }
}

/** What a list of fields can be narrowed to. */
export const CHANNEL_CHOICES: readonly ChannelChoice[] = [
  { channel_name: '收入', channel_id: CHANNEL.Channel_Income },
  { channel_name: '支出', channel_id: CHANNEL.Channel_Expenditure },
  { channel_name: '报销', channel_id: CHANNEL.Channel_Reimbursement },
  { channel_name: '产品', channel_id: CHANNEL.Channel_Product },
  { channel_name: '应收款', channel_id: CHANNEL.Channel_Receivable },
  { channel_name: '应付款', channel_id: CHANNEL.Channel_Payable },
  { channel_name: '投资', channel_id: CHANNEL.Channel_Investment },
  { channel_name: '分红', channel_id: CHANNEL.Channel_Bonus },
  { channel_name: '销售', channel_id: CHANNEL.Channel_Sales },
  { channel_name: '采购', channel_id: CHANNEL.Channel_Purchase },
  { channel_name: '预收款', channel_id: CHANNEL_FILTER.AdvanceReceipts },
  { channel_name: '预付款', channel_id: CHANNEL_FILTER.AdvancePayments },
  { channel_name: '合同', channel_id: CHANNEL.Channel_Contract },
  { channel_name: '发票', channel_id: CHANNEL.Channel_Invoice },
  { channel_name: '员工借款', channel_id: CHANNEL.Channel_Loan },
  { channel_name: '其它入库', channel_id: CHANNEL.Channel_In_Order },
  { channel_name: '其它出库', channel_id: CHANNEL.Channel_Out_Order },
]

const TITLES: Partial<Record<AttributeChannel, string>> = {
  [CHANNEL.Channel_Income]: '收入属性',
  [CHANNEL.Channel_Expenditure]: '支出属性',
  [CHANNEL.Channel_Reimbursement]: '报销属性',
  [CHANNEL.Channel_Receivable]: '应收款属性',
  [CHANNEL.Channel_Payable]: '应付款属性',
  [CHANNEL.Channel_PreReceivable]: '预收货款属性',
  [CHANNEL.Channel_PrePayable]: '预付货款属性',
  [CHANNEL.Channel_PreReceivable_Yajin]: '预收押金属性',
  [CHANNEL.Channel_PrePayable_Yajin]: '预付押金属性',
  [CHANNEL.Channel_PreReceivable_Jiekuan]: '预收借款属性',
  [CHANNEL.Channel_PrePayable_Jiekuan]: '预付借款属性',
  [CHANNEL.Channel_Investment]: '投资属性',
  [CHANNEL.Channel_Bonus]: '分红属性',
  [CHANNEL.Channel_Loan]: '备用金属性',
  [CHANNEL.Channel_Project]: '项目属性',
  [CHANNEL.Channel_Sales]: '销售账单属性',
  [CHANNEL.Channel_Purchase]: '采购账单属性',
  [CHANNEL.Channel_Product]: '产品管理属性',
  [CHANNEL.Channel_In_Order]: '其它入库属性',
  [CHANNEL.Channel_Out_Order]: '其它出库属性',
  [CHANNEL.Channel_Contract]: '合同属性',
  [CHANNEL.Channel_Invoice]: '发票属性',
}

export function channelTitle(channelId: string | undefined): string | undefined {
  const channel = toCode(CHANNEL, channelId)
  return channel && TITLES[channel]
}
