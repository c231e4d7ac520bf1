import { sealActions, type SealRow } from '@/protocol/company/seals'
import type { Book } from '@/server/db/book'
import { projectRecords } from '@/server/db/master-records'
import { writeLog } from '@/server/engines/log'
import { latestSeals, sealBefore, sealProject, sealRecords, type Seal } from '@/server/engines/seals'
import { action } from '@/server/http/action'

function rowOf(book: Book, { id, beforeDate, projectId, remark, createdAt }: Seal): SealRow {
  const project_name = projectRecords.getOptional(book, projectId)?.name ?? ''
  return { id, date: beforeDate ?? '', project_name, remark, add_time: createdAt }
}

export const saveAccountSealDate = action(sealActions.SaveAccountSealDate, {
  right: ['account_seal', 'add'],
  run(caller, { date, remark }) {
    sealBefore(caller, date, remark)
    writeLog(caller, { operation: '封账', detail: `封账截止日期：${date}` })
  },
})

export const saveAccountSealProject = action(sealActions.SaveAccountSealProject, {
  right: ['account_seal', 'add'],
  run(caller, { project_id, remark }) {
    sealProject(caller, project_id, remark)
    writeLog(caller, { operation: '封账', detail: `封账项目：${projectRecords.get(caller.book, project_id).name}` })
  },
})

export const getAccountSealList = action(sealActions.GetAccountSealList, {
  right: ['account_seal', 'show'],
  run: ({ book }) => ({
    SealList: latestSeals(book).map((seal) => rowOf(book, seal)),
  }),
})

export const deleteAccountSeal = action(sealActions.DeleteAccountSeal, {
  right: ['account_seal', 'delete'],
  run(caller, { seal_id }) {
    const seal = rowOf(caller.book, sealRecords.get(caller.book, seal_id))
    sealRecords.remove(caller.book, seal)
    writeLog(caller, { operation: '撤销', detail: `撤销封账：${seal.date || seal.project_name}` })
  },
})
