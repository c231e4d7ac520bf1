export type { Member } from '@/server/demo/client'
export { askForCode } from './sms'
export * from './test-server'
