import { readFileSync } from 'node:fs'
import { UserServiceUrl } from '@/domain/services'
import type { CodePurpose } from '@/domain/verification'
import type { Client, Connection } from '@/server/demo/client'
import { outboxFile } from '@/server/engines/verification/sender'

/** The newest code that the outbox holds for this number. */
export function codeInOutbox(dataDir: string, phone: string): string {
  const messages = readFileSync(outboxFile(dataDir), 'utf8').split('\n')
  return /验证码(\d+)/.exec(messages.findLast((line) => line.includes(` ${phone} `)) ?? '')?.[1] ?? ''
}

/** Has a code sent, and gives the two fields that prove it. */
export async function askForCode({ config }: Connection, client: Client, code_type: CodePurpose, mobile: string) {
  const verifyinstanceid = `${mobile}${Date.now()}`
  await client.ok(UserServiceUrl, { action: 'SendSMSVerificationCodeWithGraphic', code_type, mobile, verifyinstanceid })
  return { verifycode: codeInOutbox(config.DATA_DIR, mobile), verifyinstanceid }
}
