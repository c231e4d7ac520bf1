/**
 * What a page, or any component inside it, knows of its place on the stack. A page loads when its component is set
 * up and unloads when it is unmounted; being shown has a hook here.
 */
import { computed, inject, onMounted, onScopeDispose, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import type { DeclaredPage, QueryOf } from './address'
import { navigateBack } from './navigation'
import { alivePages, topPage, type PageEntry } from './page-stack'
import { providePopupPage } from './popups'
import { ROUTES } from './routes'

function createPage(entry: PageEntry) {
  const title = ref(ROUTES[entry.name].title)
  const isTop = computed(() => topPage.value === entry)
  const timers = new Set<ReturnType<typeof setTimeout>>()
  onScopeDispose(() => timers.forEach(clearTimeout))

  const page = {
    id: entry.id,
    name: entry.name,
    query: entry.query,
    title,
    isTop,
    /** False once the page has left the stack. */
    isOpen: computed(() => alivePages.value.includes(entry)),
    /** True from a write's success until the page goes, which it does once the message has been read. */
    isLeaving: ref(false),
    /** Where the page's popups are teleported to, so that they cover the page and leave with it. */
    layer: document.createElement('div'),
    showsTabBar: ref(true),
    onPull: shallowRef<() => unknown>(),
    setTitle(text: string) {
      title.value = text
    },
    /** Goes back only while this page is on top, so a late or repeated call never closes another page. */
    back(count = 1) {
      if (isTop.value) navigateBack(count)
    },
    /** Runs later, unless the page has left by then. */
    after(milliseconds: number, run: () => unknown) {
      if (page.isOpen.value) timers.add(setTimeout(run, milliseconds))
    },
  }
  return page
}

export type Page = ReturnType<typeof createPage>

const PAGE: InjectionKey<Page> = Symbol('page')

export function providePage(entry: PageEntry): Page {
  const page = createPage(entry)
  provide(PAGE, page)
  providePopupPage(entry.id)
  return page
}

/** To read the query, name the page or pages that the component draws: `usePage<'billDetail'>().query`. */
export function usePage<Name extends DeclaredPage = never>(): Omit<Page, 'query'> & { query: QueryOf<Name> }
export function usePage(): Page {
  const page = inject(PAGE)
  if (!page) throw new Error('usePage() was called outside a page')
  return page
}

/** Runs when the page first appears, and each time it is uncovered. */
export function onPageShow(run: () => unknown): void {
  const { isTop } = usePage()
  onMounted(() => isTop.value && run())
  watch(isTop, (shown) => shown && run())
}

/** Runs when the app comes back into sight with the page on top. The phone may have been put away for hours. */
export function onPageWake(run: () => unknown): void {
  const { isTop } = usePage()
  const wake = () => !document.hidden && isTop.value && run()
  document.addEventListener('visibilitychange', wake)
  onScopeDispose(() => document.removeEventListener('visibilitychange', wake))
}

/** Lets the user pull the page down to refresh it. */
export function onPullDownRefresh(run: () => unknown): void {
  usePage().onPull.value = run
}
