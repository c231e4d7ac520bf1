/**
 * Moves this process, and those that it starts, to the time zone in which it is midday. No run of the tests or the
 * bench then crosses midnight, so the demo company, the server, the browser and the tests all agree on what day it is.
 */
export function moveToMidday() {
  if (process.env.TZ?.startsWith('Etc/GMT')) return
  const hoursBehind = new Date().getUTCHours() - 12
  process.env.TZ = `Etc/GMT${hoursBehind < 0 ? '' : '+'}${hoursBehind}`
}
