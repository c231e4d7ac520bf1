/** The item with the highest score; of equal ones the first. */
export function highest<Item>(items: readonly Item[], score: (item: Item) => number): Item | undefined {
  let best: Item | undefined
  for (const item of items) if (best === undefined || score(item) > score(best)) best = item
  return best
}
