import type { CustomerServiceContacts } from './customer-service'

/** What an installation tells the app about itself. Whatever is left out keeps its default. */
export interface Deployment {
  /** 1 selects the production roots, any other value the test roots. */
  app_runtime_env?: number
  /** 0 any phone, 1 the iOS build, 2 the HarmonyOS build. */
  app_client_type?: number
  baseUrl?: string
  backupUrl?: string
  baseUrlTest?: string
  backupUrlTest?: string
  appAccount?: string
  appPassword?: string
  /** Goes with the built-in account name when `appAccount` is set to nothing. */
  fallbackPassword?: string
  /** The account behind "立即体验", which is open to anyone. */
  trialPhone?: string
  trialPassword?: string
  /** The sign-in page then offers no registration, which would be refused. */
  isRegistrationClosed?: boolean
  customerService?: CustomerServiceContacts
  /** Where users open the product on a computer; the app's own address unless set. */
  desktopUrl?: string
  /** The two lines at the foot of the about page. */
  copyrightNotice?: string
  copyrightYears?: string
}
