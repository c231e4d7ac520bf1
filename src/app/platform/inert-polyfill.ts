/** `inert` for Chrome 100 and 101, as far as taps go. Vue would otherwise write `inert="false"`, which reads as true. */
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, isInert: boolean) {
      this.toggleAttribute('inert', isInert)
      this.style.pointerEvents = isInert ? 'none' : ''
    },
  })
}
