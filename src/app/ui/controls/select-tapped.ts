/** The active element as a number was last left. It is still that number's field if another app took the focus. */
let left: Element | null = null

/**
 * What is typed replaces the number that was tapped. A second tap places the cursor. Who comes back from another app
 * goes on typing.
 */
export function selectTapped({ target: field }: FocusEvent): void {
  if (!(field instanceof HTMLInputElement)) return
  field.addEventListener('blur', () => (left = document.activeElement), { once: true })
  if (field === left) return
  field.select()
  // Safari would drop the selection at the end of the tap.
  field.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}
