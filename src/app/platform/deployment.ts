/** The settings of this installation, which the server writes into the page as `window.appSettings`. */
import type { Deployment } from '@/domain/deployment'

declare global {
  interface Window {
    appSettings?: Deployment
  }
}

export const deployment: Deployment = window.appSettings ?? {}

export const ownAddress = location.host
export const ownOrigin = location.origin
