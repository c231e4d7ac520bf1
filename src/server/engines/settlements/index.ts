/**
 * A settlement turns part of a document's total into bills: money paid now, a debt, and the use of advances. It owns
 * those bills, so they have no audit and no edit of their own, and stand and fall with it.
 */
export { decideSettlement, releaseSettlements, undoSettlements } from './life-cycle'
export { billsOfDocument, settledAmount, settlementRecords, waitingSettlement } from './records'
export { settle, type Settled } from './settle'
