/** What is typed replaces the number that was tapped. A second tap places the cursor. */
export function selectTapped({ target: field }: FocusEvent): void {
  if (!(field instanceof HTMLInputElement)) return
  field.select()
  // Safari would drop the selection at the end of the tap.
  field.addEventListener('mouseup', (event) => event.preventDefault(), { once: true })
}
