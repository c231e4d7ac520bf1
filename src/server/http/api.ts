/** The service files. Every answer is HTTP 200: the app would take any other status for a lost request and retry. */
import formBody from '@fastify/formbody'
import type { FastifyInstance } from 'fastify'
import { dispatch, type BackEnd } from './dispatcher'
import { MALFORMED, refused } from './envelope'
import { networkOf } from './network'

const MAX_BODY_BYTES = 2 * 1024 * 1024

/** The API root may be on another origin than the app. No cookie is involved, so any origin may ask. */
const HEADERS = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': 'content-type, idempotency-key',
  'access-control-max-age': '86400',
  'cache-control': 'no-store',
}

export async function api(app: FastifyInstance, backEnd: BackEnd) {
  app.removeAllContentTypeParsers()
  await app.register(formBody, { bodyLimit: MAX_BODY_BYTES })
  app.addHook('onRequest', async (_request, reply) => void reply.headers(HEADERS))
  app.setErrorHandler((_error, _request, reply) => reply.code(200).send(refused(MALFORMED)))

  app.options('/api/:service', (_request, reply) => reply.code(204).send())
  app.post<{ Params: { service: string }; Headers: { 'idempotency-key'?: string } }>('/api/:service', (request) =>
    dispatch(backEnd, {
      service: request.params.service,
      fields: request.body,
      requestId: request.headers['idempotency-key'],
      address: networkOf(request.ip),
      origin: `${request.protocol}://${request.host}`,
    }),
  )
}
