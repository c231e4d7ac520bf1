import DOMPurify from 'dompurify'

const POSITIONED = ['position', 'z-index']

// An instance of our own, so that these rules hold nowhere else.
const purifier = DOMPurify()
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.hasAttribute('href')) {
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
  if (element instanceof HTMLElement) for (const property of POSITIONED) element.style.removeProperty(property)
})

/** Text, pictures, tables and links: nothing that runs, asks for input, or restyles or covers the app around it. */
export function sanitise(html: string): string {
  return purifier.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select', 'dialog'],
    FORBID_ATTR: ['class', 'id', 'name'],
    // In which the editor keeps the widths of a table's columns.
    ADD_ATTR: ['colwidth'],
  })
}
