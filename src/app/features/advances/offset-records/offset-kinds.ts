/** An offset books several bills. Each kind of offset is listed by one of them, found by its kind and relation. */
import type { Tile } from '@/app/core/menu'
import { ADVANCE_OFFSET_RELATION } from '@/domain/bills'
import {
  M_EXP_RELATION_TYPE as SPENT,
  M_FLOW_TYPE,
  M_INCOME_RELATION_TYPE as EARNED,
  type FlowType,
} from '@/domain/codes'

interface OffsetKind extends Tile {
  bills: { flow_type: FlowType; relation_type: number }
}

const { Income, Expenditure, PreReceivable } = M_FLOW_TYPE

export const OFFSET_KINDS: [OffsetKind, ...OffsetKind[]] = [
  {
    name: '预收款对冲应收款',
    icon: 'ri-hand-coin-line',
    tone: 'primary',
    bills: { flow_type: Income, relation_type: EARNED.PreReceivable_HG_Receivable },
  },
  {
    name: '预收款对冲预付款',
    icon: 'ri-exchange-line',
    tone: 'teal',
    bills: { flow_type: PreReceivable, relation_type: ADVANCE_OFFSET_RELATION },
  },
  {
    name: '预付款对冲应付款',
    icon: 'ri-bank-card-line',
    tone: 'success',
    bills: { flow_type: Expenditure, relation_type: SPENT.PrePayable_HG_Payable },
  },
  {
    name: '应收款对冲应付款',
    icon: 'ri-arrow-left-right-line',
    tone: 'purple',
    bills: { flow_type: Income, relation_type: EARNED.Receivable_HG_Payable },
  },
  {
    name: '备用金抵消应付款',
    icon: 'ri-wallet-3-line',
    tone: 'warning',
    bills: { flow_type: Expenditure, relation_type: SPENT.PettyCash },
  },
]
