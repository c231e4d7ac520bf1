export type { Client, Member } from '@/server/demo/client'
export * from './test-server'
