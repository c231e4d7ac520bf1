/**
 * Chromium compiles a function when it is first called, which is in the middle of opening a page. With this hint on
 * its first line, a file is compiled whole in the background as it arrives, and is cached that way.
 */
import type { Plugin } from 'vite'

const HINT = '//# allFunctionsCalledOnLoad'

export function compileHint(): Plugin {
  return {
    name: 'compile-hint',
    applyToEnvironment: ({ name }) => name === 'client',
    generateBundle: {
      // Vite puts a line of its own above any banner.
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) if (file.type === 'chunk') file.code = `${HINT}\n${file.code}`
      },
    },
  }
}
