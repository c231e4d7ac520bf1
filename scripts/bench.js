/** `npm run bench`: sets up what is missing, then measures the built server and app. */
import { resolve } from 'node:path'
import { ensureBuilt } from './build.js'
import { ensureChromium } from './chromium.js'
import { runCommand } from './command.js'
import { ensureInstalled } from './install.js'
import { moveToMidday } from './midday.js'

await runCommand(async () => {
  await ensureInstalled()
  ensureChromium()
  await ensureBuilt()
  moveToMidday()
  const { runnerImport } = await import('vite')
  await runnerImport('./bench/main.ts', { resolve: { alias: { '@': resolve('src') } } })
})
