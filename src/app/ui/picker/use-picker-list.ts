/** The rows of a picker: a search list whose one criterion is the text of its search row. */
import { ref, type Ref } from 'vue'
import { accepted } from '@/app/core/replies'
import { isBlankOrZero } from '@/domain/values'
import type { Reply, Success } from '@/protocol/declare'
import { useSearchList, type SearchList } from '../list/use-search-list'
import type { ReloadOn } from '../page/use-refresh'

const BULK_PAGE_SIZE = 200

/** A list that is not paged is only ever given the keyword. */
interface Fields {
  keyword?: string
  pageIndex?: number
  pageSize?: number
}

interface PickerListOptions<Given, Answer, Row> {
  load(fields: Given): Promise<Answer>
  rows(reply: Extract<Answer, Success>): readonly Row[]
  reloadOn?: ReloadOn
}

export interface PickerList<Row> {
  list: SearchList<Row>
  keyword: Ref<string>
  /** Every row, whatever is searched for or loaded; undefined when that failed, which the user is told. */
  fetchAll(): Promise<Row[] | undefined>
}

export function usePickerList<Answer extends Reply, Row>(
  options: PickerListOptions<Pick<Fields, 'keyword'>, Answer, Row> & { paged: false },
): PickerList<Row>
export function usePickerList<Answer extends Reply, Row>(
  options: PickerListOptions<Fields, Answer, Row>,
): PickerList<Row>
export function usePickerList<Row>(
  options: PickerListOptions<Fields, Reply, Row> & { paged?: boolean },
): PickerList<Row> {
  const { paged = true } = options
  const keyword = ref('')
  const fixed = () => ({ keyword: isBlankOrZero(keyword.value) ? undefined : keyword.value })
  const list = useSearchList({ ...options, paged, fixed, tell: false })

  async function fetchAll() {
    const all: Row[] = []
    for (let pageIndex = 1; ; pageIndex++) {
      const reply = await accepted(options.load(paged ? { pageIndex, pageSize: BULK_PAGE_SIZE } : {}))
      if (!reply) return undefined
      const rows = options.rows(reply)
      all.push(...rows)
      if (!paged || rows.length < BULK_PAGE_SIZE) return all
    }
  }

  return { list, keyword, fetchAll }
}
