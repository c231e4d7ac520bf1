/**
 * Keeps the browser's history in step with the page stack: one entry for each step that back takes, marked with its depth.
 * The stack is the truth and changes at once; moving in the history takes a moment, so it catches up afterwards.
 *
 * The browser's back button passes over entries that were added without a tap, and so may leave several at once, or
 * even the app. What it passed over lies ahead, as does the page that a reload comes back to. Such an entry is used
 * again, as a new one would be passed over in its turn.
 */
/**
 * A browser that is still busy with a reload may drop a step back. Then it is made again, or back would be dead. A step
 * that is merely late must not be made twice, so the wait is counted in seconds during which the phone was awake.
 */
const LOST_AFTER_SECONDS = 3

interface Step {
  hash: string
  /** Whether a reload should come back to this page. */
  resumable: boolean
}

interface Mark {
  depth: number
  resumable: boolean
}

interface Listeners {
  steps(): Step[]
  /** The user went back, by one step however far the browser went. */
  onBack(): void
  /** The user typed an address, or started the app at one. */
  onAddress(hash: string): void
}

function currentMark(): Mark | undefined {
  const state: Partial<Mark> | null = history.state
  return state?.depth === undefined ? undefined : { depth: state.depth, resumable: state.resumable === true }
}

function isAt({ depth, resumable }: Mark, hash: string): boolean {
  const mark = currentMark()
  return mark?.depth === depth && mark.resumable === resumable && location.hash === hash
}

/** Whether the browser would pass over an entry that is added now. Firefox tells only since version 120. */
function isUntouched(): boolean {
  return navigator.userActivation?.isActive === false
}

/** Starts following the history. Call the result after each change of the stack. */
export function followHistory({ steps, onBack, onAddress }: Listeners): () => void {
  let depth = currentMark()?.depth ?? 0
  /** Of the last entry that is known to be ours. */
  let furthest = depth
  let travelling = false
  let waiting: ReturnType<typeof setInterval>

  function travel(steps: number) {
    travelling = true
    history.go(steps)
    let seconds = 0
    waiting = setInterval(() => {
      if (++seconds < LOST_AFTER_SECONDS) return
      clearInterval(waiting)
      travelling = false
      // Perhaps nothing lies ahead after all.
      if (steps > 0) furthest = depth
      catchUp()
    }, 1000)
  }

  function catchUp() {
    const wanted = steps()
    if (travelling || wanted.length === 0) return
    if (depth >= wanted.length) {
      travel(wanted.length - 1 - depth)
      return
    }
    const marks = wanted.map(({ hash, resumable }, index) => ({ hash, mark: { depth: index, resumable } }))
    const [current, ...missing] = marks.slice(depth)
    if (current && !isAt(current.mark, current.hash)) history.replaceState(current.mark, '', current.hash)
    if (missing.length === 0) return
    if (furthest > depth && isUntouched()) {
      travel(Math.min(missing.length, furthest - depth))
      return
    }
    for (const { hash, mark } of missing) history.pushState(mark, '', hash)
    depth = furthest = wanted.length - 1
  }

  addEventListener('popstate', () => {
    const mark = currentMark()
    const byUser = !travelling
    travelling = false
    clearInterval(waiting)
    depth = mark?.depth ?? depth + 1
    if (!mark) {
      // Unmarked, it would count as typed again when it is next used, and what was entered in its page would be gone.
      history.replaceState({ depth, resumable: true } satisfies Mark, '')
      furthest = depth
      onAddress(location.hash)
    } else if (byUser && depth < steps().length - 1) onBack()
    catchUp()
  })

  // Another site may take the place of what lies ahead.
  addEventListener('pagehide', () => (furthest = depth))

  if (currentMark()?.resumable !== false) onAddress(location.hash)
  return catchUp
}
