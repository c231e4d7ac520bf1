/** The pictures that a template can have. They are served with the app, so their addresses name no host. */
const NAMES = [
  'leave',
  'overtime',
  'travel',
  'supplies',
  'outing',
  'purchase',
  'payment',
  'contract',
  'seal',
  'car',
  'people',
  'daily',
  'weekly',
  'monthly',
  'chart',
] as const

export const iconAt = (name: (typeof NAMES)[number]) => `/template-icons/${name}.svg`

export const TEMPLATE_ICONS = NAMES.map(iconAt)

export const iconList = () => ({ icon_list: TEMPLATE_ICONS.map((icon) => ({ icon })) })
