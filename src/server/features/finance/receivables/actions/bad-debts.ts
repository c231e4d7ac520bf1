import { M_FLOW_TYPE } from '@/domain/codes'
import { badDebtKindOf } from '@/domain/write-off-kinds'
import { badDebtActions } from '@/protocol/finance/bad-debts'
import { billInfo, deleteBill, getBill, writtenOffItemRows } from '@/server/engines/bills'
import { action } from '@/server/http/action'

export const getAccountBadInfo = action(badDebtActions.GetAccountBadInfo, {
  right: 'by record',
  run(caller, { badId }) {
    const badDebt = getBill(caller, badId, M_FLOW_TYPE.BadBill)
    const { type, formTitle } = badDebtKindOf(badDebt.relationType).bad
    return {
      AccountBadInfo: {
        ...billInfo(caller, badDebt),
        bad_type: type,
        relation_cancellations: writtenOffItemRows(caller, badDebt).map((row) => ({ ...row, bill_type_cn: formTitle })),
      },
    }
  },
})

export const deleteAccountBad = action(badDebtActions.DeleteAccountBad, {
  right: 'by record',
  run: (caller, { badId }) => deleteBill(caller, getBill(caller, badId, M_FLOW_TYPE.BadBill)),
})
