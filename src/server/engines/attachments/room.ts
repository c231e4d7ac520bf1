/** Uploads end while the disk still has room for the books, and where a company has had its share. */
import { statfs } from 'node:fs/promises'
import { eq, sql } from 'drizzle-orm'
import type { ServerConfig } from '@/server/config'
import { perDatabase, type Db } from '@/server/db/connection'
import { refuse } from '@/server/db/refusal'
import { bound } from '@/server/db/statements'
import { sumOf } from '@/server/db/sums'
import { uploads } from './tables'

export const BYTES_PER_MB = 1024 * 1024
/** What the smallest file takes on a disk. */
const DISK_BLOCK = 4096

const storedBy = perDatabase((db) =>
  db
    .select({ bytes: sumOf(sql`max(${uploads.size}, ${sql.raw(String(DISK_BLOCK))})`) })
    .from(uploads)
    .where(eq(uploads.companyId, bound('companyId')))
    .prepare(),
)

interface Claim {
  companyId: number
  bytes: number
}

/** What is on its way, which neither the register nor the disk knows yet. */
const claimsOn = perDatabase(() => new Set<Claim>())

const sizeOf = (claims: readonly Claim[]) => claims.reduce((sum, { bytes }) => sum + bytes, 0)

/** Stores a file of up to so many bytes, or refuses to. */
export async function withinRoom<Result>(
  { db, config }: { db: Db; config: ServerConfig },
  claim: Claim,
  store: () => Promise<Result>,
): Promise<Result> {
  const { DATA_DIR, KEEP_FREE_MB, MAX_COMPANY_MB } = config
  const claims = claimsOn(db).add(claim)
  try {
    const ownClaims = [...claims].filter(({ companyId }) => companyId === claim.companyId)
    const stored = storedBy(db).get({ companyId: claim.companyId })?.bytes ?? 0
    if (stored + sizeOf(ownClaims) > MAX_COMPANY_MB * BYTES_PER_MB)
      refuse(`贵公司的附件已接近${MAX_COMPANY_MB}MB的上限，请先删除不用的附件`)
    const { bavail, bsize } = await statfs(DATA_DIR)
    if (bavail * bsize - sizeOf([...claims]) < KEEP_FREE_MB * BYTES_PER_MB)
      refuse('服务器空间不足，暂时不能上传文件，请联系管理员')
    return await store()
  } finally {
    claims.delete(claim)
  }
}
