/** A number that was half typed when another app took the focus from its field. */
let halfTyped: { field: HTMLInputElement; text: string } | undefined

/**
 * What is typed replaces the number that was tapped. A second tap places the cursor. Who comes back from another app
 * goes on typing, unless nothing had been typed yet or the field has tidied it meanwhile.
 */
export function selectTapped({ target: field }: FocusEvent): void {
  if (!(field instanceof HTMLInputElement)) return
  const leave = () => {
    const isInterrupted = document.activeElement === field && field.selectionStart !== 0
    halfTyped = isInterrupted ? { field, text: field.value } : undefined
  }
  // Before the field's own listeners, which may tidy the number.
  field.addEventListener('blur', leave, { once: true, capture: true })
  if (field === halfTyped?.field && field.value === halfTyped.text) return
  field.select()
  // Safari would drop the selection at the end of the tap.
  field.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}
