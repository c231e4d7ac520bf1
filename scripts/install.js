/** Installs the dependencies, but only when those in place differ from the lock file. */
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

export function ensureInstalled() {
  if (isInstalled()) return
  console.log('Installing dependencies (a few minutes the first time)…')
  // Unlike `npm ci`, this keeps an SQLite binding that is already compiled.
  const { status } = spawnSync('npm install --no-save --include=dev --no-audit --no-fund', {
    shell: true,
    stdio: 'inherit',
  })
  if (status !== 0) throw new Error('The dependencies could not be installed; npm says why above.')
}
