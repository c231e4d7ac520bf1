/** The longest single requests. Every company waits while one of them runs. */
import { existsSync, readFileSync } from 'node:fs'
import { COPY_MODULES } from '@/domain/book-copy'
import { instalmentDates, today } from '@/domain/dates'
import { MAX_INSTALMENTS } from '@/domain/instalments'
import { FinanceServiceUrl, UserServiceUrl } from '@/domain/services'
import { CODE_PURPOSE } from '@/domain/verification'
import { codeInOutbox } from '@/server/testing/sms'
import { openBook, type Book } from './books.ts'
import { figure, printTable } from './report.ts'

/** Not every bill counts, or is of a kind that can be copied. */
const [BILLS, COPIED] = [18_000, 10_000]
const BILL_MODULES = ['收入', '支出', '应收款', '应付款']

/** Unlike the time on the clock, it says something on a busy machine too. Only Linux tells it. */
function cpuSecondsOf({ server }: Book): number {
  const file = `/proc/${server.processId}/schedstat`
  return existsSync(file) ? Number.parseInt(readFileSync(file, 'utf8'), 10) / 1e9 : NaN
}

function saveInstalments({ owner, sale: { paytype_id, category_id, category_id2 } }: Book) {
  const periods = instalmentDates(today(), MAX_INSTALMENTS, 'week').map((date) => ({ date, amount: 1 }))
  const series = { amount: periods.length, divide_list: JSON.stringify(periods) }
  return owner.ok(FinanceServiceUrl, { action: 'SaveDivideIncome', ...series, paytype_id, category_id, category_id2 })
}

async function copyBills({ owner: { ok, user } }: Book) {
  const { book_id } = await ok(UserServiceUrl, { action: 'SaveBook', book_name: '副本' })
  const copy_modules = COPY_MODULES.filter(({ module_name }) => BILL_MODULES.includes(module_name))
    .map(({ id }) => id)
    .join()
  const request = { op_book_id: user.book_id, target_books: book_id, copy_modules }
  const { ReturnMessage } = await ok(UserServiceUrl, { action: 'CopyBookData', ...request })
  const copied = [...ReturnMessage.matchAll(/\d+/g)].reduce((sum, [count]) => sum + Number(count), 0)
  if (copied < COPIED) throw new Error(`Only ${copied} bills were copied.`)
}

async function clear({ owner: { ok, user }, server }: Book) {
  const { UserName: mobile, book_id: op_book_id } = user
  const verifyinstanceid = 'bench'
  const { module_list } = await ok(UserServiceUrl, { action: 'GetBookModuleList', op_book_id })
  const child = module_list.flatMap((module) => module.child).map(({ title }) => ({ title, is_checked: 1 }))
  const code_type = CODE_PURPOSE.clearBook
  await ok(UserServiceUrl, { action: 'SendSMSVerificationCodeWithGraphic', code_type, mobile, verifyinstanceid })
  return ok(UserServiceUrl, {
    action: 'ClearBookModuleData',
    op_book_id,
    loginName: mobile,
    verifycode: codeInOutbox(server.dataFolder, mobile),
    verifyinstanceid,
    module_list: JSON.stringify([{ child }]),
  })
}

const JOBS = [
  { name: 'Copy 10,000 bills', run: copyBills, limit: 3 },
  { name: `Save ${MAX_INSTALMENTS} instalments`, run: saveInstalments, limit: 10 },
  { name: 'Clear everything', run: clear, limit: 10 },
]

export async function measureBulk(): Promise<void> {
  const book = await openBook(BILLS)
  const rows: string[][] = []
  try {
    for (const { name, run, limit } of JOBS) {
      const [start, cpuBefore] = [performance.now(), cpuSecondsOf(book)]
      await run(book)
      rows.push([name, figure((performance.now() - start) / 1000, limit), figure(cpuSecondsOf(book) - cpuBefore)])
    }
  } finally {
    await book.close()
  }
  printTable(
    'Bulk work on a book of 18,000 bills: 3 s for the copy, else 10 s',
    ['Request', 'Seconds', 'CPU seconds'],
    rows,
  )
}
