import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { FastifyReply, FastifyRequest } from 'fastify'
import { hold } from './memory'
import { networkOf } from './network'

/** Below this, a text may as well go as it is. */
const WORTH_IT = 1024

const zip = promisify(gzip)

/**
 * Sends a text compressed. This is done at once and not by a stream, which would take a quarter of a megabyte for as
 * long as the reader pleases.
 */
export async function compressed({ headers, ip }: FastifyRequest, reply: FastifyReply, payload: unknown) {
  if (typeof payload !== 'string') return payload
  reply.header('vary', 'accept-encoding')
  const isZipped = payload.length > WORTH_IT && headers['accept-encoding']?.includes('gzip')
  const body = isZipped ? await zip(payload) : payload
  if (isZipped) reply.header('content-encoding', 'gzip')
  hold(networkOf(ip), reply.raw, body.length)
  return body
}
