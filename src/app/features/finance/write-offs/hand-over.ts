/** Chosen items travel between a form and its allocation page through storage, and are read only once. */
import type { AllocatedItem, OffsetAnswer, PettyCashAnswer, WriteOffAnswer } from '@/app/features/tools/pickers'
import { storage } from '@/app/platform/storage'
import type { OffsetCode, WriteOffCode } from '@/domain/write-off-kinds'

/** The second list is empty but for an offset. */
export interface ChosenLists {
  checkCancellationList: AllocatedItem[]
  checkCancellationList2: AllocatedItem[]
}

/** `come_type` 1 says that the form opened the page itself, and not through the counterparty picker. */
interface Reopening {
  payee_id: number | ''
  payee_name: string
  come_type: 1
}

declare module '@/app/platform/storage' {
  interface Stored extends ChosenLists {}
}

declare module '@/app/ui/picker/channel' {
  interface PickerPages {
    checkPreReceivablePayBill: { query: Reopening & { add_type: WriteOffCode; is_bad: 0 | 1 }; answer: WriteOffAnswer }
    checkHgBill: { query: Reopening & { check_type: OffsetCode }; answer: OffsetAnswer }
    checkaPettyCashBill: { answer: PettyCashAnswer }
  }
}

export const NOTHING_CHOSEN: ChosenLists = { checkCancellationList: [], checkCancellationList2: [] }

export function handOver({ checkCancellationList = [], checkCancellationList2 = [] }: Partial<ChosenLists>): void {
  storage.set('checkCancellationList', checkCancellationList)
  storage.set('checkCancellationList2', checkCancellationList2)
}

export function takeHandOver(): ChosenLists {
  const lists = {
    checkCancellationList: storage.get('checkCancellationList') ?? [],
    checkCancellationList2: storage.get('checkCancellationList2') ?? [],
  }
  handOver(NOTHING_CHOSEN)
  return lists
}
