import compress from '@fastify/compress'
import Fastify, { type FastifyInstance } from 'fastify'
import { MINUTE } from '@/server/db/clock'
import { api } from './api'
import type { BackEnd } from './dispatcher'
import { fileService } from './file-service'
import { staticFiles } from './static-files'

/** For the whole of a request, which may be a large file from a slow phone, and for a connection that falls silent. */
const TIMEOUTS = { requestTimeout: 10 * MINUTE, connectionTimeout: 2 * MINUTE }
const HEADERS = { 'x-content-type-options': 'nosniff', 'x-frame-options': 'DENY' }

/** Only what our own proxy has added is believed: the client writes whatever stands before that. */
const isNearestHop = (_address: string, hop: number) => hop === 0

/** Serves the back end and, given its folder, the built app. Closing the server closes the database. */
export async function createHttpServer(backEnd: BackEnd, appFolder?: string): Promise<FastifyInstance> {
  const { db, config } = backEnd
  const app = Fastify({ ...TIMEOUTS, trustProxy: config.TRUST_PROXY && isNearestHop, forceCloseConnections: true })
  app.addHook('onRequest', async (_request, reply) => void reply.headers(HEADERS))
  app.addHook('onClose', async () => void db.$client.close())
  await app.register(compress, { encodings: ['gzip'], globalDecompression: false })
  await app.register(api, backEnd)
  await app.register(fileService, backEnd)
  if (appFolder) await app.register(staticFiles, { root: appFolder, config })
  await app.ready()
  return app
}
