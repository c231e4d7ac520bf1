import compress from '@fastify/compress'
import Fastify, { type FastifyInstance } from 'fastify'
import { api } from './api'
import type { BackEnd } from './dispatcher'
import { fileService } from './file-service'
import { staticFiles } from './static-files'

/** Serves the back end and, given its folder, the built app. Closing the server closes the database. */
export async function createHttpServer(backEnd: BackEnd, appFolder?: string): Promise<FastifyInstance> {
  const { db, config } = backEnd
  const app = Fastify({ trustProxy: config.TRUST_PROXY, forceCloseConnections: true })
  app.addHook('onRequest', async (_request, reply) => void reply.header('x-content-type-options', 'nosniff'))
  app.addHook('onClose', async () => void db.$client.close())
  await app.register(compress, { encodings: ['gzip'], globalDecompression: false })
  await app.register(api, backEnd)
  await app.register(fileService, backEnd)
  if (appFolder) await app.register(staticFiles, { root: appFolder, config })
  await app.ready()
  return app
}
