import { mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { ServerConfig } from './config'
import { openDatabase, type Db } from './db/connection'
import { createDemoCompany, isEmpty } from './demo/company'
import type { BackEnd } from './http/dispatcher'

export const DATABASE_FILE = 'books.sqlite'

export function openDataFolder(folder: string): Db {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    return openDatabase(join(folder, DATABASE_FILE))
  } catch (cause) {
    const reason = cause instanceof Error ? cause.message : cause
    throw new Error(`The data folder ${resolve(folder)} cannot be used (${reason}); set DATA_DIR to another.`, {
      cause,
    })
  }
}

/** Opens and migrates the data folder, and puts the demo company into an empty one. */
export async function openBackEnd(config: ServerConfig): Promise<BackEnd> {
  const backEnd = { db: openDataFolder(config.DATA_DIR), config }
  if (config.DEMO && isEmpty(backEnd.db)) await createDemoCompany(backEnd)
  return backEnd
}
