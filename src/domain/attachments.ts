/** Attachments: the pictures and files that a record carries. */

/** The kinds of record that can own an attachment (`attach_type`). */
export const ATTACHMENT_KIND = {
  Income: 1,
  Expenditure: 2,
  Receivable: 3,
  Payable: 4,
  PreReceivable: 5,
  PrePayable: 6,
  Employee: 11,
  Reimbursement: 12,
  Asset: 13,
  Product: 16,
  Sales: 17,
  Purchase: 18,
  StockTransfer: 19,
  StockTake: 20,
  Investment: 21,
  Bonus: 22,
  Inbound: 23,
  Outbound: 24,
  PettyCash: 25,
  Invoice: 27,
  Report: 28,
  Transfer: 29,
  BadDebt: 30,
  FundApply: 36,
  Counterparty: 38,
  Project: 46,
  Approval: 50,
  CustomOrder: 57,
  ReportComment: 58,
  Feedback: 59,
  AssetLog: 60,
} as const
export type AttachmentKind = (typeof ATTACHMENT_KIND)[keyof typeof ATTACHMENT_KIND]

/** `file_type` of the attachment list. */
export const FILE_TYPE = { picture: 1, other: 2 } as const

export const PICTURE_EXTENSIONS: readonly string[] = ['gif', 'jpg', 'jpeg', 'png', 'bmp', 'webp']

export function isImageFile(extension: string | null | undefined): boolean {
  return PICTURE_EXTENSIONS.includes(extension?.toLowerCase() ?? '')
}

/** In lower case and without the point; empty when the name has none. */
export function extensionOf(fileName: string): string {
  return /\.([a-z\d]{1,10})$/i.exec(fileName)?.[1]?.toLowerCase() ?? ''
}

const BYTES_PER_KB = 1024

/** A file's size as an attachment records it. */
export function kilobytesOf({ size }: { size: number }): number {
  return Math.floor(size / BYTES_PER_KB)
}
