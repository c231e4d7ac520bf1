/** Adds the style sheet of each Vant control that a module imports, so that no page loads the styles of all. */
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { CSSOptions, Plugin } from 'vite'

const VANT_IMPORT = /import\s*\{([^}]*)\}\s*from\s*["']vant["']/g
const VANT_MODULES = fileURLToPath(new URL('../node_modules/vant/es/', import.meta.url))

/** `DatePicker` lives in date-picker, and `showImagePreview` in image-preview. */
function folderOf(specifier: string): string {
  const [name = ''] = specifier.trim().split(/\s/)
  return name
    .replace(/^(show|close)(Loading|Success|Fail|Confirm)?/, '')
    .replace(/(?<=.)[A-Z]/g, '-$&')
    .toLowerCase()
}

export function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    enforce: 'post',
    transform(code, id) {
      if (!id.includes('/src/app/')) return null
      const styles = [...code.matchAll(VANT_IMPORT)]
        .flatMap(([, specifiers = '']) => specifiers.split(','))
        .map((specifier) => `${folderOf(specifier)}/style/index.mjs`)
        .filter((style) => existsSync(VANT_MODULES + style))
      if (styles.length === 0) return null
      return { code: styles.map((style) => `import 'vant/es/${style}';`).join('') + code, map: null }
    },
  }
}

/** Vant's icon font is embedded, but also names a copy on another host, which the page's policy forbids. */
export const embeddedFontsOnly: CSSOptions['postcss'] = {
  plugins: [
    {
      postcssPlugin: 'embedded-fonts-only',
      Declaration: {
        src(declaration) {
          declaration.value = declaration.value.replace(/,\s*url\(['"]?\/\/[^)]*\)\s*format\([^)]*\)/, '')
        },
      },
    },
  ],
}
