/**
 * Open items: receivables, payables, advances, petty cash and reimbursements are bills that stay open until
 * other bills write them off. Such a bill allocates amounts to items, and an item's balance is its amount less
 * the allocations that count. An item must itself count while any allocation to it stands.
 * Features hand their allocations to the bills engine, which calls this one.
 */
export { allocatedItemIds, allocationsOf, pairAllocations, replaceAllocations, spreadOver } from './allocations'
export type { Allocation } from './allocations'
export { mergeItemChanges, restateItemChanges } from './changes'
export {
  availableOf,
  countedItems,
  describeFreeOf,
  itemsToSpreadOver,
  openBalance,
  openItems,
  openPart,
  type ItemOwner,
  type OpenItem,
} from './items'
export { areWrittenOff, rebalance } from './rebalance'
export { refuseNegativeBalance } from './negative-balance'
