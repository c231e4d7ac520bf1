/**
 * The server's settings come from the environment, then from an untracked .env. A secret that neither gives is
 * made up and added to .env. Each setting is explained in .env.example.
 */
import { randomBytes } from 'node:crypto'
import { appendFileSync, existsSync, readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import { z } from 'zod'
import type { Deployment } from '@/domain/deployment'

const ENV_FILE = '.env'
const SECRET_BYTES = { APP_PASSWORD: 16, DEMO_PASSWORD: 5 }

const onOff = z.stringbool({ error: 'on or off' })
const apiRoot = z.string().regex(/^(https?:\/)?\/(\S*\/)?$/, 'an address that ends with "/"')

/** An error text completes the sentence "The setting … must be". */
const schema = z.object({
  PORT: z
    .string()
    .refine((port) => /^\d+$/.test(port) && Number(port) <= 65_535, 'a number from 0 to 65535')
    .transform(Number)
    .default(3000),
  HOST: z.string().default('127.0.0.1'),
  DATA_DIR: z.string().default('data'),
  TRUST_PROXY: onOff.default(false),
  API_ROOT: apiRoot.default('/api/'),
  BACKUP_API_ROOT: apiRoot.optional(),
  APP_ACCOUNT: z.string().default('blz-app'),
  APP_PASSWORD: z.string(),
  DEMO: onOff.default(true),
  DEMO_PASSWORD: z.string().min(6, 'at least six characters long'),
})

export type ServerConfig = z.output<typeof schema>

type Values = Record<string, string | undefined>

const withoutBlanks = (values: object): Values =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value))

export function parseConfig(values: Values): ServerConfig {
  const result = schema.safeParse(values)
  if (result.success) return result.data
  const [issue] = result.error.issues
  throw new Error(`The setting ${issue?.path.join()} must be ${issue?.message}.`)
}

export function loadConfig(): ServerConfig {
  const file = existsSync(ENV_FILE) ? parseEnv(readFileSync(ENV_FILE, 'utf8')) : {}
  const values = { ...withoutBlanks(file), ...withoutBlanks(process.env) }
  for (const [name, bytes] of Object.entries(SECRET_BYTES)) {
    if (values[name]) continue
    values[name] = randomBytes(bytes).toString('hex')
    appendFileSync(ENV_FILE, `\n${name}=${values[name]}\n`, { mode: 0o600 })
  }
  return parseConfig(values)
}

/** The settings that any browser may read. */
export function deploymentOf(config: ServerConfig): Deployment {
  return {
    baseUrl: config.API_ROOT,
    backupUrl: config.BACKUP_API_ROOT,
    appAccount: config.APP_ACCOUNT,
    appPassword: config.APP_PASSWORD,
  }
}
