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

export default mergeConfig(
  viteConfig,
  defineConfig({
    test: {
      // Only a hang should run into these: some tests sweep every action, and a busy machine must not fail them.
      testTimeout: 600_000,
      hookTimeout: 600_000,
      projects: [
        { extends: true, test: { name: 'domain', include: ['src/{domain,protocol}/**/*.test.ts'] } },
        { extends: true, test: { name: 'build', include: ['build/**/*.test.ts'] } },
        { extends: true, test: { name: 'server', include: ['src/server/**/*.test.ts'], exclude: [EVERY_ACTION] } },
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
