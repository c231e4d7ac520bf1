import { ATTACHMENT_KIND } from '@/domain/attachments'
import { M_FLOW_TYPE } from '@/domain/codes'
import { can, NO_RIGHT } from '@/server/engines/access'
import { addBillKinds } from '@/server/engines/bills'

const TRANSFER = { module: 'payment_account', area: 'transfer', auditName: '账户互转' } as const

export default [
  addBillKinds(
    {
      ...TRANSFER,
      flowType: M_FLOW_TYPE.TransferOut,
      direction: 'out',
      // The fee is part of the amount, not on top of it.
      accountAmount: ({ amount }) => -amount,
      attachments: ATTACHMENT_KIND.Transfer,
      // An edit is a transfer too, and is saved by the same action.
      operations: (caller) => (can(caller, 'payment_account', 'transfer') ? {} : { edit: NO_RIGHT }),
    },
    { ...TRANSFER, flowType: M_FLOW_TYPE.TransferIn, direction: 'in', isMemberOnly: true },
  ),
]
