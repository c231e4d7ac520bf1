/** How users reach whoever runs this installation. */
export interface CustomerServiceContacts {
  /** The mobile number. */
  Tel1: string
  /** The service line. */
  Tel: string
  QQ: string
  Wechat: string
  Email: string
}

/** Placeholders, shown until the installation's settings name real ones. */
export const DEFAULT_CONTACTS: CustomerServiceContacts = {
  Tel1: '13800000000',
  Tel: '400-000-0000',
  QQ: '00000000',
  Wechat: '13800000000',
  Email: 'support@example.com',
}
