import type { PageLink } from '@/app/platform/address'
import type { IconName } from '@/app/platform/icons'
import type { Tone } from '@/app/platform/tone'
import type { ModuleKey } from '@/domain/permissions'

/** Something drawn as a coloured icon with a caption. */
export interface Tile {
  name: string
  icon: IconName
  tone: Tone
}

interface Listing extends Tile {
  /** Unique in the catalogue. Users' shortcuts are stored by it, so it must never change. */
  key: string
  /** The module whose "show" right opens the entry. Without one it is open to everyone. */
  module?: ModuleKey
  /** The field of its hub's summary that the tile shows. */
  amountField?: string
}

export type MenuItem = Listing & PageLink

export interface MenuGroup {
  name: string
  items: readonly MenuItem[]
}
