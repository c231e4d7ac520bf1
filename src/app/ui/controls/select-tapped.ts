/** A number that was half typed when another app took the focus from its field. */
let halfTyped: { field: HTMLInputElement; text: string } | undefined

/**
 * What is typed replaces the number that was tapped. A second tap places the cursor. Who comes back from another app
 * goes on typing, unless the whole number was still selected or the field has tidied it meanwhile.
 */
export function selectTapped({ target: field }: FocusEvent): void {
  if (!(field instanceof HTMLInputElement)) return
  const leave = () => {
    const isWhole = field.selectionStart === 0 && field.selectionEnd === field.value.length
    halfTyped = document.activeElement === field && !isWhole ? { field, text: field.value } : undefined
  }
  // Before the field's own listeners, which may tidy the number.
  field.addEventListener('blur', leave, { once: true, capture: true })
  if (field === halfTyped?.field && field.value === halfTyped.text) return
  field.select()
  // Safari would drop the selection at the end of the tap.
  field.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}
