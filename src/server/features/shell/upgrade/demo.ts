import { now } from '@/server/db/clock'
import { demoStep } from '@/server/demo'
import { releases } from './tables'

const NOTES = ['收支记账、账户互转与手续费', '应收应付、预收预付与核销', '发票、审核流程与多账套']

export default [
  demoStep('finish', async ({ owner }) => {
    const notes = NOTES.map((note, index) => `${index + 1}. ${note}`).join('\n')
    const release = { version: '1.16', name: '1.16', notes, createdAt: now() }
    owner.book.db.insert(releases).values(release).onConflictDoNothing().run()
  }),
]
