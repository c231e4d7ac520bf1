/**
 * The demo company is made in seconds, but should look keyed in by hand over the last hours. Its times only ever
 * rise, because lists by entry time and running balances go by id, and they stay within today, so that nothing is
 * entered before its own date.
 */
import dayjs from 'dayjs'
import { MINUTE } from '@/server/db/clock'

const LONGEST_SITTING = 6 * 60 * MINUTE
/** Somewhat more requests than the demo posts. Any beyond them get the real time. */
const REQUESTS = 500
/** Pauses vary by these factors in turn. */
const SWING = [0.6, 1.3, 0.8, 1.9, 0.4, 1.1, 0.9]

export function handPace() {
  const end = Date.now()
  let moment = Math.max(end - LONGEST_SITTING, dayjs(end).startOf('day').valueOf())
  const usualPause = (end - moment) / REQUESTS
  let turn = 0
  return {
    clock: () => Math.min(moment, Date.now()),
    pause() {
      moment += usualPause * (SWING[turn++ % SWING.length] ?? 1)
    },
  }
}
