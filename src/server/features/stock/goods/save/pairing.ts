import { refuse } from '@/server/db/refusal'

type Likeness<Posted, Stored> = (posted: Posted, stored: Stored) => boolean

/**
 * Finds the stored row behind each posted one, and gives none out twice. The surest likeness is tried for all of them
 * before the next, so that two rows which swap names keep their identities.
 */
export function pair<Posted, Stored>(
  posted: readonly Posted[],
  stored: readonly Stored[],
  likenesses: Likeness<Posted, Stored>[],
): Map<Posted, Stored> {
  const pairs = new Map<Posted, Stored>()
  const free = [...stored]
  for (const isSame of likenesses) {
    for (const each of posted.filter((candidate) => !pairs.has(candidate))) {
      const position = free.findIndex((row) => isSame(each, row))
      if (position >= 0) for (const row of free.splice(position, 1)) pairs.set(each, row)
    }
  }
  return pairs
}

export function refuseRepeats(noun: string, names: readonly string[]): void {
  const seen = new Set<string>()
  for (const name of names) {
    if (seen.has(name)) refuse(`${noun}“${name}”重复`)
    seen.add(name)
  }
}
