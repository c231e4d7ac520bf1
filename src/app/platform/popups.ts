/**
 * What lies open above the pages: line editors, drawers, dialogs, pictures, the scanner. Back closes the topmost, and
 * leaves a page only when it has none open. All of Vant's report themselves, whoever draws them; whatever else covers
 * a page calls `useBackToClose`. Toasts and loading masks are no popups: back passes them by.
 */
import { Dialog, Popup } from 'vant'
import { inject, nextTick, onScopeDispose, provide, shallowRef, watch, type InjectionKey } from 'vue'
import { topPage } from './page-stack'

interface OpenPopup {
  pageId: number | undefined
  isOpen(): boolean
  close(): void
}

const openPopups = shallowRef<readonly OpenPopup[]>([])

export const popupsOn = (pageId: number) => openPopups.value.filter((popup) => popup.pageId === pageId)

const PAGE_ID: InjectionKey<number> = Symbol('the page that popups belong to')

export const providePopupPage = (pageId: number) => provide(PAGE_ID, pageId)

const remove = (popup: OpenPopup) => (openPopups.value = openPopups.value.filter((other) => other !== popup))
const add = (popup: OpenPopup) => (openPopups.value = [...openPopups.value, popup])

/** One that will not close, such as a dialog that wants an answer, comes back and keeps the page. */
export function closePopup(popup: OpenPopup): void {
  remove(popup)
  popup.close()
  void nextTick(() => popup.isOpen() && add(popup))
}

/** `close` does what the popup's own way out does. A popup outside the pages belongs to the one it opens on. */
export function useBackToClose(isOpen: () => boolean, close: () => void): void {
  const pageId = inject(PAGE_ID, undefined)
  let popup: OpenPopup | undefined

  function follow(opened: boolean) {
    if (popup) remove(popup)
    popup = undefined
    if (!opened) return
    // A popup whose component has been unmounted is no longer open.
    const own: OpenPopup = { pageId: pageId ?? topPage.value?.id, isOpen: () => popup === own, close }
    popup = own
    add(own)
  }
  watch(isOpen, follow, { immediate: true, flush: 'sync' })
  onScopeDispose(() => follow(false))
}

const CANCEL: InjectionKey<(() => void) | undefined> = Symbol('cancels the dialog around a popup')

const { setup: setUpDialog } = Dialog
Dialog.setup = (props, context) => {
  provide(CANCEL, () => {
    context.emit('cancel')
    context.emit('update:show', false)
    props.callback?.('cancel')
  })
  return setUpDialog?.(props, context)
}

const { setup: setUpPopup } = Popup
Popup.setup = (props, context) => {
  const cancel = inject(CANCEL, undefined)
  provide(CANCEL, undefined)
  useBackToClose(
    // A toast is a popup without a shade.
    () => props.show && props.overlay,
    cancel ?? (() => context.emit('update:show', false)),
  )
  return setUpPopup?.(props, context)
}
