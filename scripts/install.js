/** Installs the dependencies, but only when those in place differ from the lock file or were built for another Node. */
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

const INSTALLED_LOCK = 'node_modules/.package-lock.json'

/**
 * @param {string} lockFile
 * @returns {Record<string, { version?: string, optional?: boolean, devOptional?: boolean }>}
 */
function packagesIn(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages
}

function isInstalled() {
  if (!existsSync(INSTALLED_LOCK)) return false
  const installed = packagesIn(INSTALLED_LOCK)
  return Object.entries(packagesIn('package-lock.json')).every(([path, wanted]) => {
    const found = installed[path]
    // The lock also lists the project itself, and binaries for other platforms.
    return found ? found.version === wanted.version : path === '' || wanted.optional
  })
}

/** The binding is compiled for one version of Node. Another process tries it, as one that failed may stay loaded. */
function opensDatabases() {
  return spawnSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"]).status === 0
}

/** @param {string} command */
function npm(command) {
  return spawnSync(`npm ${command}`, { shell: true, stdio: 'inherit' }).status === 0
}

export function ensureInstalled() {
  if (!isInstalled()) {
    console.log('Installing dependencies (a few minutes the first time)…')
    // Unlike `npm ci`, this keeps an SQLite binding that is already compiled.
    if (!npm('install --no-save --include=dev --no-audit --no-fund'))
      throw new Error('The dependencies could not be installed; npm says why above.')
  }
  if (opensDatabases()) return
  console.log('Preparing SQLite for this version of Node (a few minutes)…')
  if (!npm('rebuild better-sqlite3') || !opensDatabases())
    throw new Error(
      `SQLite's binding could not be built for Node ${process.version}. npm says why above, unless its setting ignore-scripts is on.`,
    )
}
