import { readdirSync, readFileSync } from 'node:fs'
import { defineConfig, mergeConfig } from 'vitest/config'
import { moveToMidday } from './scripts/midday.js'
import viteConfig from './vite.config.ts'

moveToMidday()

const EVERY_ACTION = 'src/server/every-action.test.ts'
const SHARES = 4

/** The attacks on every action take longest by far, so their file runs once for each share of the actions. */
const attacks = Array.from({ length: SHARES }, (_, index) => ({
  extends: true as const,
  test: { name: `attacks ${index + 1}`, include: [EVERY_ACTION], provide: { share: { index, of: SHARES } } },
}))

/**
 * Loading the server takes longer than most of its test files do, so they share its modules; each still has a database
 * of its own. A file that mocks something, or registers a kind of document, is kept apart.
 */
const MEDDLING = readdirSync('src/server', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.test.ts'))
  .map((file) => `src/server/${file.replaceAll('\\', '/')}`)
  .filter((file) => /\bvi\.|addDocumentKinds/.test(readFileSync(file, 'utf8')))

/** Newer versions of Node have a `localStorage` of their own, which would hide that of the tests' browser. */
const WITHOUT_OWN_STORAGE = ['--no-experimental-webstorage'].filter((flag) =>
  process.allowedNodeEnvironmentFlags.has(flag),
)

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // Only a hang should run into these: some tests sweep every action, and a busy machine must not fail them.
      testTimeout: 600_000,
      hookTimeout: 600_000,
      expect: { poll: { timeout: 60_000 } },
      execArgv: WITHOUT_OWN_STORAGE,
      projects: [
        { extends: true, test: { name: 'domain', include: ['src/{domain,protocol}/**/*.test.ts'], isolate: false } },
        { extends: true, test: { name: 'build', include: ['build/**/*.test.ts'] } },
        {
          extends: true,
          test: {
            name: 'server',
            include: ['src/server/**/*.test.ts'],
            exclude: [EVERY_ACTION, ...MEDDLING],
            isolate: false,
          },
        },
        { extends: true, test: { name: 'server, apart', include: MEDDLING } },
        ...attacks,
        {
          extends: true,
          test: {
            name: 'app',
            include: ['src/app/**/*.test.ts'],
            environment: 'happy-dom',
            server: { deps: { inline: ['vant'] } },
          },
        },
      ],
    },
  }),
)
