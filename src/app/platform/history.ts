/**
 * Keeps the browser's history in step with the page stack: one entry for each step that back takes, marked with its depth.
 * The stack is the truth and changes at once; going back in the history takes a moment, so it catches up afterwards.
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
  /** The user went back, leaving this many steps. */
  onBack(length: number): void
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

/** Starts following the history. Call the result after each change of the stack. */
export function followHistory({ steps, onBack, onAddress }: Listeners): () => void {
  let depth = currentMark()?.depth ?? 0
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
    const from = depth
    wanted.forEach(({ hash, resumable }, index) => {
      if (index < from) return
      depth = index
      const mark: Mark = { depth, resumable }
      if (index > from) history.pushState(mark, '', hash)
      else if (!isAt(mark, hash)) history.replaceState(mark, '', hash)
    })
  }

  addEventListener('popstate', () => {
    const mark = currentMark()
    const byUser = !travelling
    travelling = false
    clearInterval(waiting)
    depth = mark?.depth ?? depth + 1
    if (!mark) onAddress(location.hash)
    else if (byUser && depth < steps().length - 1) onBack(depth + 1)
    catchUp()
  })

  if (currentMark()?.resumable !== false) onAddress(location.hash)
  return catchUp
}
