import type { FastifyRequest } from 'fastify'
import type { BackEnd } from './dispatcher'

/** The scheme and host of the addresses that we give out. Unless set, they are those by which the client reached us. */
export function originOf({ config }: BackEnd, { protocol, host }: FastifyRequest): string {
  return config.PUBLIC_URL ?? `${protocol}://${host}`
}
