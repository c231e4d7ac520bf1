import { onScopeDispose } from 'vue'

/** Runs each time the device loses its connection, for as long as the calling component lives. */
export function onOffline(run: () => void): void {
  addEventListener('offline', run)
  onScopeDispose(() => removeEventListener('offline', run))
}
