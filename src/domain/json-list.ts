/** A list that travels as JSON text, in a query or a setting. What cannot be read as a list is an empty one. */
export function parseList<Item>(json: string | null | undefined): Item[] {
  try {
    const list = JSON.parse(json ?? '')
    return Array.isArray(list) ? list.filter((item) => item !== null) : []
  } catch {
    return []
  }
}
