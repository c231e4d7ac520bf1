import { rmSync } from 'node:fs'
import { ensureBuilt } from '../../scripts/build.js'
import { DEMO_FOLDER, startServer } from './server.ts'

export default async function globalSetup() {
  await ensureBuilt()
  rmSync(DEMO_FOLDER, { recursive: true, force: true })
  await (await startServer(DEMO_FOLDER)).stop()
}
