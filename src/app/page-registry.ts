/** The pages of all features. It is fetched after the sign-in page, whose weight so does not grow with the app. */
import { page, type PageLoader, type Pages } from './core/pages'
import type { PageName } from './platform/routes'

const features = import.meta.glob<Pages>('./features/*/*/routes.ts', { eager: true, import: 'default' })
const pages: Pages = Object.assign({}, ...Object.values(features))
const notAvailable = page(() => import('./ui/page/NotAvailablePage.vue'))

export function loaderOf(name: PageName): PageLoader {
  return pages[name] ?? notAvailable
}
