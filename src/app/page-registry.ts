/** The pages of all features. It is fetched after the sign-in page, whose weight so does not grow with the app. */
import type { PageLoader, Pages } from './core/pages'
import type { PageName } from './platform/routes'

const features = import.meta.glob<Pages>('./features/*/*/routes.ts', { eager: true, import: 'default' })
/** Every route has one: the browser test opens them all. */
const pages: Required<Pages> = Object.assign({}, ...Object.values(features))

export function loaderOf(name: PageName): PageLoader {
  return pages[name]
}
