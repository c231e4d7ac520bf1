/** For tests of composables that have to live in a page. */
import { onTestFinished } from 'vitest'
import { createApp, h } from 'vue'
import { addressOf } from '@/app/platform/address'
import { providePage } from '@/app/platform/page'
import { createEntry, stack } from '@/app/platform/page-stack'
import type { PageName } from '@/app/platform/routes'

export const entryOf = (name: PageName) => createEntry(addressOf(name), { component: {} })

/** Runs `setup` in a page above the home tab and a list, and gives its result. The page goes when the test ends. */
export function inPage<Result>(setup: () => Result): Result {
  const entry = entryOf('addPayType')
  stack.value = [entryOf('home'), entryOf('financeManage'), entry]
  let result: Result | undefined
  const Page = {
    setup() {
      result = setup()
      return () => null
    },
  }
  const app = createApp({
    setup() {
      providePage(entry)
      return () => h(Page)
    },
  })
  app.mount(document.createElement('div'))
  onTestFinished(() => app.unmount())
  if (result === undefined) throw new Error('the page was not set up')
  return result
}
