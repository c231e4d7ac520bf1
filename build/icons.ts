/**
 * Bundles only the icons that are used. A module that names an icon ('ri-add-line') carries that icon's drawing
 * and registers it when it loads, so icons travel with their page and a misspelt name fails the build.
 */
import { icons } from '@iconify-json/ri'
import type { Plugin } from 'vite'

const ICON_NAME = /(?<=["'`])ri-[a-z0-9-]+(?=["'`])/g
const APP_MODULE = /\/src\/app\/.*\.(ts|vue)($|\?vue&type=(script|template))/

const SINGLE_PATH = /^<path fill="currentColor" d="([^"]+)"\/>$/

/** Every icon of the set is one filled path, so its path data is enough and the app has no markup to parse. */
function outlineOf(name: string): string | undefined {
  return icons.icons[name.slice('ri-'.length)]?.body.match(SINGLE_PATH)?.[1]
}

export function bundleIcons(): Plugin {
  return {
    name: 'bundle-icons',
    enforce: 'post',
    transform(code, id) {
      const names = APP_MODULE.test(id) ? [...new Set(code.match(ICON_NAME))] : []
      if (names.length === 0) return null
      const drawings = names.map((name) => [name, outlineOf(name) ?? this.error(`There is no icon named ${name}`)])
      const registration = `import { registerIcons as __registerIcons } from '@/app/platform/icons'
__registerIcons(${JSON.stringify(Object.fromEntries(drawings))})`
      return { code: `${code}\n${registration}`, map: null }
    },
  }
}
