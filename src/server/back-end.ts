import { existsSync, mkdirSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import type { ServerConfig } from './config'
import { openDatabase, type Db } from './db/connection'
import { createDemoCompany, isEmpty } from './demo/company'
import type { BackEnd } from './http/dispatcher'

export const DATABASE_FILE = 'books.sqlite'

/** Node's own recursive mkdir never returns on a file system such as /proc. */
function makeFolder(folder: string) {
  if (existsSync(folder)) return
  if (dirname(folder) !== folder) makeFolder(dirname(folder))
  mkdirSync(folder, { mode: 0o700 })
}

export function openDataFolder(folder: string): Db {
  try {
    makeFolder(resolve(folder))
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
