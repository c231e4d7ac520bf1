/** Petty cash: money that an employee holds for the company, and the applications that ask for it. */

/** `op_type` of the petty-cash form. */
export const PETTY_CASH_OPERATION = { Issue: 1, Return: 2 } as const

/** `fund_type` of an application. Petty cash is the only thing that can be applied for. */
export const PETTY_CASH_FUND = 2

/** How far the money of an application has come. */
export const RECEIVE_STATUS = { Unpaid: 1, Issued: 2, Received: 3 } as const
export type ReceiveStatus = (typeof RECEIVE_STATUS)[keyof typeof RECEIVE_STATUS]

export const RECEIVE_STATUS_NAMES: Record<ReceiveStatus, string> = {
  [RECEIVE_STATUS.Unpaid]: '待转账',
  [RECEIVE_STATUS.Issued]: '已转为备用金待确认接收',
  [RECEIVE_STATUS.Received]: '已确认接收',
}
