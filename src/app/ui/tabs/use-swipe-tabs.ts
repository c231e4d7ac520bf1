/**
 * Which tab is shown, and the sideways drag that changes it. Vant's `Tabs` would also take the drags of text fields
 * and wide tables, and its own captions cannot stand in the top bar.
 */
import { computed, ref, type Ref } from 'vue'
import { listTabs, type TabTitles } from './tabs'

/** Movement, in px, after which a touch counts as either a swipe or a scroll. */
const SLOP = 10
/** A drag turns the page once it has crossed this share of the pane, or was a quick flick. */
const TURN_SHARE = 0.3
const FLICK = { share: 0.08, ms: 250 }

interface Gesture {
  x: number
  y: number
  width: number
  startedAt: number
}

/** A text field or a row that scrolls sideways keeps a sideways drag for itself. */
function keepsDrag(target: EventTarget): boolean {
  if (!(target instanceof HTMLElement)) return false
  const scrolls = target.scrollWidth > target.clientWidth && getComputedStyle(target).overflowX === 'auto'
  return scrolls || target.matches(':is(input, textarea, [contenteditable]):focus')
}

export function useSwipeTabs<Name extends string>(titles: () => TabTitles<Name>, active: Ref<Name | undefined>) {
  const tabs = computed(() => listTabs(titles()))
  const index = computed(() =>
    Math.max(
      tabs.value.findIndex((tab) => tab.name === active.value),
      0,
    ),
  )

  function select(target: number) {
    const tab = tabs.value[target]
    if (tab) active.value = tab.name
  }

  /** How far the finger has pulled the panes, in pane widths; positive towards the next tab. */
  const pull = ref(0)
  let gesture: Gesture | undefined
  let swiped = false

  function start(event: TouchEvent, width: number) {
    const touch = event.touches[0]
    swiped = false
    if (!touch || event.composedPath().some(keepsDrag)) return
    gesture = { x: touch.clientX, y: touch.clientY, width, startedAt: event.timeStamp }
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!gesture || !touch) return
    const across = gesture.x - touch.clientX
    const down = Math.abs(gesture.y - touch.clientY)
    if (!swiped) {
      if (Math.max(Math.abs(across), down) < SLOP) return
      if (down > Math.abs(across)) return cancel()
      swiped = true
    }
    if (event.cancelable) event.preventDefault()
    const last = tabs.value.length - 1
    pull.value = Math.min(Math.max(across / gesture.width, -index.value), last - index.value)
  }

  function end({ timeStamp }: TouchEvent) {
    const flicked = gesture && timeStamp - gesture.startedAt < FLICK.ms
    if (Math.abs(pull.value) > (flicked ? FLICK.share : TURN_SHARE)) {
      select(index.value + Math.sign(pull.value))
    }
    cancel()
  }

  function cancel() {
    gesture = undefined
    pull.value = 0
  }

  return {
    tabs,
    index,
    select,
    /** The index with the drag added, which the panes and the strip's marker both follow. */
    position: computed(() => index.value + pull.value),
    dragging: computed(() => pull.value !== 0),
    touch: { start, move, end, cancel },
  }
}
