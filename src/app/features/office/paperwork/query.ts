/** The record that another of these pages has sent as JSON text; `blank` stands in for whatever is missing. */
export function recordIn<Fields extends object>(text: string | undefined, blank: Fields): Fields {
  try {
    return { ...blank, ...JSON.parse(text ?? '') }
  } catch {
    return blank
  }
}
