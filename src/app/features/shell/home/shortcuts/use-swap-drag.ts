import { shallowRef } from 'vue'

/** A press that moves less than this, in px, is a tap. */
const SLOP = 6

interface Drag {
  from: number
  /** The tile that the finger was last over. */
  target: number
  /** How far the finger has moved. */
  x: number
  y: number
}

/** Dragging one cell of a grid onto another, by finger or mouse. The cells are the children of one element. */
export function useSwapDrag(swap: (from: number, to: number) => void) {
  const drag = shallowRef<Drag>()
  let press: { from: number; clientX: number; clientY: number; cells: Element[] } | undefined

  function grab({ clientX, clientY, pointerId, currentTarget: cell }: PointerEvent) {
    if (press || !(cell instanceof Element)) return
    cell.setPointerCapture(pointerId)
    const cells = [...(cell.parentElement?.children ?? [])]
    press = { from: cells.indexOf(cell), clientX, clientY, cells }
  }

  function move({ clientX, clientY }: PointerEvent) {
    if (!press) return
    const [x, y] = [clientX - press.clientX, clientY - press.clientY]
    if (!drag.value && Math.hypot(x, y) < SLOP) return
    const under = press.cells.findIndex((cell) => {
      const { left, right, top, bottom } = cell.getBoundingClientRect()
      return clientX >= left && clientX < right && clientY >= top && clientY < bottom
    })
    drag.value = { from: press.from, target: under >= 0 ? under : (drag.value?.target ?? press.from), x, y }
  }

  function cancel() {
    press = undefined
    drag.value = undefined
  }

  function drop() {
    if (drag.value && drag.value.target !== drag.value.from) swap(drag.value.from, drag.value.target)
    cancel()
  }

  return { drag, listeners: { pointerdown: grab, pointermove: move, pointerup: drop, pointercancel: cancel } }
}
