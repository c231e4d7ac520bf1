/** Runs downloads three at a time, first in, first out. A paused run lets those under way end and starts no more. */
import { computed, proxyRefs, shallowReactive, shallowRef } from 'vue'

const AT_ONCE = 3

/** Each run counts for itself, so that a download that ends after a cancel cannot disturb the next one. */
function newRun<Task>(tasks: readonly Task[]) {
  return shallowReactive({
    total: tasks.length,
    waiting: [...tasks],
    active: 0,
    saved: 0,
    failed: shallowReactive<Task[]>([]),
    latest: tasks.at(0),
    paused: false,
    done: false,
    cancellation: new AbortController(),
  })
}

export type DownloadRun<Task> = ReturnType<typeof newRun<Task>>

export function createDownloadQueue<Task>(save: (task: Task, signal: AbortSignal) => Promise<void>) {
  const current = shallowRef<DownloadRun<Task>>()

  function advance(run: DownloadRun<Task>) {
    if (run.paused || run.cancellation.signal.aborted) return
    for (const task of run.waiting.splice(0, AT_ONCE - run.active)) void perform(run, task)
    run.done = run.active === 0
  }

  async function perform(run: DownloadRun<Task>, task: Task) {
    run.active += 1
    run.latest = task
    try {
      await save(task, run.cancellation.signal)
      run.saved += 1
    } catch {
      run.failed.push(task)
    }
    run.active -= 1
    advance(run)
  }

  function start(tasks: readonly Task[]) {
    current.value = newRun(tasks)
    advance(current.value)
  }

  function setPaused(paused: boolean) {
    const run = current.value
    if (!run || run.done) return
    run.paused = paused
    advance(run)
  }

  return proxyRefs({
    run: current,
    isBusy: computed(() => current.value?.done === false),
    start,
    pause: () => setPaused(true),
    resume: () => setPaused(false),
    retry: () => current.value?.done && start(current.value.failed),
    /** Forgets the run, and aborts whatever of it is under way. */
    close() {
      current.value?.cancellation.abort()
      current.value = undefined
    },
  })
}
