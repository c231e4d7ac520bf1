import { expect, test } from 'vitest'
import { createDownloadQueue } from './download-queue'

function queueOf(count: number) {
  const started: { task: number; signal: AbortSignal; end(isSaved: boolean): void }[] = []
  const queue = createDownloadQueue<number>(
    (task, signal) =>
      new Promise((resolve, reject) =>
        started.push({ task, signal, end: (isSaved) => (isSaved ? resolve() : reject()) }),
      ),
  )
  queue.start(Array.from({ length: count }, (_, task) => task))
  async function end(...outcomes: [turn: number, isSaved: boolean][]) {
    for (const [turn, isSaved] of outcomes) started[turn]?.end(isSaved)
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { queue, started, end, tasks: () => started.map(({ task }) => task) }
}

test('three run at once, and a retry runs the failures in the order in which they failed', async () => {
  const { queue, end, tasks } = queueOf(4)
  expect(tasks()).toEqual([0, 1, 2])
  await end([2, false], [0, false], [1, true])
  expect(queue.isBusy).toBe(true)
  await end([3, true])
  expect(queue.run).toMatchObject({ done: true, saved: 2, failed: [2, 0] })

  queue.retry()
  expect(tasks().slice(4)).toEqual([2, 0])
  expect(queue.run).toMatchObject({ done: false, total: 2, saved: 0, failed: [] })
})

test('a paused run starts nothing and is not done until it is resumed', async () => {
  const { queue, end, tasks } = queueOf(4)
  queue.pause()
  await end([0, false], [1, false], [2, true])
  expect(tasks()).toHaveLength(3)
  queue.resume()
  queue.pause()
  await end([3, true])
  expect(queue.isBusy).toBe(true)
  queue.resume()
  expect(queue.run).toMatchObject({ done: true, saved: 2 })
})

test('a cancelled run is aborted, and its late endings leave the next run alone', async () => {
  const { queue, started, end, tasks } = queueOf(5)
  queue.close()
  expect(started.every(({ signal }) => signal.aborted)).toBe(true)
  queue.start([10, 11, 12, 13])
  await end([0, false], [1, true])
  expect(tasks()).toEqual([0, 1, 2, 10, 11, 12])
  expect(queue.run).toMatchObject({ saved: 0, failed: [] })
})
