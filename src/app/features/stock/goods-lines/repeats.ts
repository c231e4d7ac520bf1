import { getGoodsKey, type KeyedGoods } from '@/domain/goods-choice'

/** What becomes of goods that are picked while a line already holds them. */
export type RepeatPolicy = 'append' | 'replace' | 'skip'

export function withPicked<Line extends KeyedGoods>(
  lines: readonly Line[],
  picked: readonly Line[],
  policy: RepeatPolicy,
): Line[] {
  const merged = [...lines]
  for (const line of picked) {
    const index = merged.findIndex((other) => getGoodsKey(other) === getGoodsKey(line))
    if (index < 0 || policy === 'append') merged.push(line)
    else if (policy === 'replace') merged[index] = line
  }
  return merged
}
