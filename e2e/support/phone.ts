export const PHONE = {
  viewport: { width: 390, height: 844 },
  isMobile: true,
  hasTouch: true,
  locale: 'zh-CN',
  contextOptions: { reducedMotion: 'reduce' },
} as const
