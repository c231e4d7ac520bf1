/** Lets what lives in a tab know whether that tab is the one in sight. */
import { inject, provide, type InjectionKey } from 'vue'

const IS_SHOWN: InjectionKey<() => boolean> = Symbol('tab shown')

export function providePaneShown(isShown: () => boolean): void {
  const isHostShown = usePaneShown()
  provide(IS_SHOWN, () => isHostShown() && isShown())
}

/** Outside a tab, always true. */
export function usePaneShown(): () => boolean {
  return inject(IS_SHOWN, undefined) ?? (() => true)
}
