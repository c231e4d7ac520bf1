import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Fastify from 'fastify'
import { expect, test } from 'vitest'
import { parseConfig } from '@/server/config'
import { temporaryFolder, TEST_SETTINGS } from '@/server/testing'
import { staticFiles } from './static-files'

test('a browser can ask whether a file has changed, but not go on with one that broke off', async () => {
  const root = temporaryFolder()
  for (const name of ['index.html', 'logo.svg']) writeFileSync(join(root, name), name)
  const app = Fastify()
  await app.register(staticFiles, { root, config: parseConfig(TEST_SETTINGS) })

  const { headers } = await app.inject('/logo.svg')
  expect(headers).not.toHaveProperty('last-modified')
  // By a strong tag it could go on as well.
  expect(headers.etag).toMatch(/^W\//)
  const again = await app.inject({ url: '/logo.svg', headers: { 'if-none-match': headers.etag } })
  expect(again.statusCode).toBe(304)
})
