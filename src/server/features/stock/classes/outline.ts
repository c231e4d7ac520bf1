/** A tree by its names alone, as the demo and the tests write one. */
export interface Outline {
  [name: string]: Outline
}

export function postedTree(outline: Outline): object[] {
  return Object.entries(outline).map(([category_name, below], index) => ({
    category_name,
    sort_id: index + 1,
    child_data: postedTree(below),
  }))
}
