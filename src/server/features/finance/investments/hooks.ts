import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_ATTRIBUTE_TYPE, M_FLOW_TYPE } from '@/domain/codes'
import { addBillKinds } from '@/server/engines/bills'

const CAPITAL = { module: 'investmentbonus_list', area: 'investment' } as const

export default [
  addBillKinds(
    {
      ...CAPITAL,
      flowType: M_FLOW_TYPE.Investment,
      direction: 'in',
      attachments: ATTACHMENT_KIND.Investment,
      channel: M_ATTRIBUTE_TYPE.Channel_Investment,
    },
    {
      ...CAPITAL,
      flowType: M_FLOW_TYPE.Bonus,
      direction: 'out',
      attachments: ATTACHMENT_KIND.Bonus,
      channel: M_ATTRIBUTE_TYPE.Channel_Bonus,
    },
  ),
]
