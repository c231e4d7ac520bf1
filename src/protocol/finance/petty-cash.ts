/** Issuing and returning petty cash, and applying for it. */
import { z } from 'zod'
import type { Money } from '@/domain/money'
import { PETTY_CASH_FUND, PETTY_CASH_OPERATION, RECEIVE_STATUS, type ReceiveStatus } from '@/domain/petty-cash'
import { FinanceServiceUrl } from '@/domain/services'
import { attachmentFields } from '../company/attachments'
import { decisionFields } from '../company/audit'
import type { BillInfo } from './bill-detail'
import { billFormFields, paymentFields, shownName } from './bill-form'
import { billFilter, type BillRow } from './bill-list'
import { withCustomFields } from '../company/custom-fields'
import { declareActions, reply, type Declared, type ParsedRequestOf } from '../declare'
import { blankable, id, longText, money, oneOf, optionalId, paging } from '../fields'
import { searchFields } from '../master-data/records'
import { allocationFields } from './write-offs'

export interface PettyCashHolder {
  employee_id: number
  employee_name: string
  torepaid_amount: Money
}

export interface FundApplyRow extends BillRow {
  money: Money
  fund_type_cn: string
  receive_status: ReceiveStatus
  receive_status_cn: string
}

/** Its `relation_pettycash` is the issue that was made from it. */
interface FundApplyInfo extends BillInfo, FundApplyRow {}

const application = z.object({ applyId: id('申请编号') })

export const pettyCashActions = declareActions(FinanceServiceUrl, {
  /** Everyone who has drawn petty cash; for a picker, only those who still hold some. */
  GetPettyCashEmployeeList: {
    request: z.object({ ...paging, ...searchFields }),
    reply: reply<{ EmployeeList: PettyCashHolder[] }>(),
  },
  /** An edit keeps the issues that a return pays back, and the application that an issue was made from. */
  SavePettyCash: {
    request: withCustomFields({
      ...billFormFields,
      ...paymentFields,
      ...allocationFields,
      op_type: oneOf(Object.values(PETTY_CASH_OPERATION), '备用金类型'),
      employee_id: optionalId('员工'),
      employee_name: shownName,
      relation_id: optionalId('申请编号'),
    }),
    reply: reply<{ bill_id: number }>(),
  },

  /** The applicant is whoever first saves it. */
  SaveFundApply: {
    request: withCustomFields({
      applyId: optionalId('申请编号'),
      money: money(),
      remark: longText().optional(),
      ...attachmentFields,
    }),
    reply: reply<{ applyId: number }>(),
  },
  GetFundApplyList: {
    request: billFilter.extend({
      ...paging,
      fund_type: blankable(oneOf([PETTY_CASH_FUND], '申请类型')),
      receive_status: blankable(oneOf(Object.values(RECEIVE_STATUS), '接收状态')),
    }),
    reply: reply<{ FundApplyList: FundApplyRow[]; RecordCount: number; TotalMoney: Money }>(),
  },
  GetFundApplyInfo: { request: application, reply: reply<{ FundApplyInfo: FundApplyInfo }>() },
  DeleteFundApply: { request: application, reply: reply() },
  AuditFundApply: { request: application.extend(decisionFields), reply: reply() },
  FundApplyChangeStatus: { request: application, reply: reply() },
  ReceiveFund: { request: application, reply: reply() },
})

export type SavePettyCashRequest = ParsedRequestOf<typeof pettyCashActions.SavePettyCash>

declare module './bill-detail' {
  interface BillExtras {
    /** On an issue, its returns and offsets; on those, the issues that they draw on. */
    relation_pettch_cash?: AllocatedRow[]
  }
}

declare module '../declare' {
  interface FinanceService extends Declared<typeof pettyCashActions> {}
}
