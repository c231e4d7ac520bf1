import { OPEN_ITEM_KINDS, rightsToSee } from '@/domain/open-item-kinds'
import { WRITE_OFF_KINDS, type WriteOffCode } from '@/domain/write-off-kinds'
import { canAdd, hasPermission } from './permissions'

/** An offset also takes a right to the items on its other side. */
export function canWriteOff(code: WriteOffCode): boolean {
  const kind = WRITE_OFF_KINDS[code]
  const other = kind.step === 'offset' ? rightsToSee(kind.secondItemKind) : undefined
  return canAdd(OPEN_ITEM_KINDS[kind.itemKind].module) && (other?.some((right) => hasPermission(...right)) ?? true)
}
