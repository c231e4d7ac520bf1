/** A mouse works as a finger does: it swipes and pulls, and a drag does not end in a click on what it has moved. */
import '@vant/touch-emulator'

/** A press that moves less than this, in px, is a tap. */
const SLOP = 10

let press: PointerEvent | undefined
let dragged = false

function follow({ clientX, clientY, buttons }: PointerEvent) {
  if (press && buttons) dragged ||= Math.hypot(clientX - press.clientX, clientY - press.clientY) > SLOP
}

function begin(event: PointerEvent) {
  press = event.pointerType === 'mouse' ? event : undefined
  dragged = false
}

/** A click made by a key has no `detail`, and never ends a drag. */
function dropAfterDrag(click: MouseEvent) {
  if (!dragged || click.detail === 0) return
  click.stopPropagation()
  click.preventDefault()
}

addEventListener('pointerdown', begin, { capture: true })
addEventListener('pointermove', follow, { capture: true })
addEventListener('click', dropAfterDrag, { capture: true })
