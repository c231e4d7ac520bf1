/** Every page, with the query it opens on. Each area lists its own, in files whose names end in visits.ts. */
import { readdirSync } from 'node:fs'
import type { QueryInput } from '@/app/platform/address'
import type { PageName } from '@/app/platform/routes'
import type { App } from '../support/index.ts'
import type { DemoRecords } from './demo-records.ts'

/** A page's query, or the way there for one that no address opens. */
export type Visit = QueryInput | ((app: App) => Promise<void>)

type Visits = Partial<Record<PageName, Visit>>
type VisitList = (demo: DemoRecords) => Visits

export const visits = (list: VisitList) => list

const AREAS = new URL('..', import.meta.url)

export async function visitsOf(demo: DemoRecords): Promise<Visits> {
  const files = readdirSync(AREAS, { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.endsWith('visits.ts') && !file.startsWith('every-page'),
  )
  const lists: { default: VisitList }[] = await Promise.all(files.map((file) => import(new URL(file, AREAS).href)))
  return Object.assign({}, ...lists.map((list) => list.default(demo)))
}
