/**
 * The lint rule that keeps imports pointing one way. A layer may import itself and the layers listed for it; a
 * feature may import another only through that one's index.ts, in its own area or another, so that stock,
 * assets and office know nothing of a finance feature's insides. Tests may import anything.
 */
import path from 'node:path'
import { fileURLToPath } from 'node:url'

const SOURCE = fileURLToPath(new URL('../src', import.meta.url))

const SHARED = ['domain', 'protocol']

/** @type {Record<string, string[]>} */
const MAY_IMPORT = {
  domain: [],
  protocol: ['domain'],
  'app/platform': SHARED,
  'app/core': [...SHARED, 'app/platform'],
  'app/ui': [...SHARED, 'app/platform', 'app/core'],
  'app/features': [...SHARED, 'app/platform', 'app/core', 'app/ui'],
  'server/db': SHARED,
  'server/engines': [...SHARED, 'server/db'],
  'server/http': [...SHARED, 'server/db', 'server/engines'],
  'server/features': [...SHARED, 'server/db', 'server/engines', 'server/http', 'server/demo', 'server/testing'],
}

/** @param {string} file */
const layerOf = (file) => Object.keys(MAY_IMPORT).find((layer) => `${file}/`.startsWith(`${layer}/`))
/** @param {string} file */
const featureOf = (file) => /^\w+\/features\/[^/]+\/[^/]+/.exec(file)?.[0]

/**
 * @param {string} from The importing file, below src.
 * @param {string} to The imported module, below src.
 * @param {boolean} typesOnly
 */
export function faultOf(from, to, typesOnly) {
  const [own, other] = [layerOf(from), layerOf(to)]
  if (!own || !other) return undefined
  if (own !== other && !MAY_IMPORT[own]?.includes(other)) return `${own} must not import from ${other}.`
  if (own.startsWith('app/') && other === 'protocol' && !typesOnly) return 'The app imports only types from protocol.'
  const feature = featureOf(to)
  if (feature && feature !== featureOf(from) && feature !== to) return `Use ${feature} through its index.ts.`
  return undefined
}

/** @typedef {{ source?: { value?: unknown } | null, importKind?: string, exportKind?: string }} Import */

const direction = {
  /** @param {{ filename: string, report(problem: { node: Import, message: string }): void }} context */
  create(context) {
    const from = path.relative(SOURCE, context.filename).replaceAll(path.sep, '/')
    /** @param {Import} node */
    function check(node) {
      const specifier = node.source?.value
      if (typeof specifier !== 'string' || !/^(@\/|\.)/.test(specifier) || from.endsWith('.test.ts')) return
      const to = specifier.startsWith('@/') ? specifier.slice(2) : path.posix.join(from, '..', specifier)
      const message = faultOf(from, to, (node.importKind ?? node.exportKind) === 'type')
      if (message) context.report({ node, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}

export default { meta: { name: 'layers' }, rules: { direction } }
