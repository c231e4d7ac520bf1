import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_FLOW_TYPE } from '@/domain/codes'
import { addBillKinds } from '@/server/engines/bills'

const TRANSFER = { module: 'payment_account', area: 'transfer', auditName: '账户互转' } as const

export default [
  addBillKinds(
    {
      ...TRANSFER,
      flowType: M_FLOW_TYPE.TransferOut,
      direction: 'out',
      // The fee is part of the amount, not on top of it.
      movement: ({ amount }) => -amount,
      attachments: ATTACHMENT_KIND.Transfer,
    },
    { ...TRANSFER, flowType: M_FLOW_TYPE.TransferIn, direction: 'in', isMemberOnly: true },
  ),
]
