/** A list of unit codes as it is entered: typed into rows, pasted as a batch or scanned. `CodeRows` draws it. */
import { computed, proxyRefs, ref } from 'vue'
import { m_scanCode } from '@/app/core/scan-code'
import { showToast } from '@/app/platform/feedback'
import { firstRepeat, newCodes, splitCodes } from '@/domain/unit-codes'
import { m_isEmptyStr } from '@/domain/values'
import type { Check } from '../operation/checks'

interface CodeRow {
  key: number
  code: string
}

/** `noun` is what the codes are called, such as "序列号". Without codes to start from there is one blank row. */
export function useCodeRows(noun: string, initial: readonly string[]) {
  let lastKey = 0
  const rowsOf = (codes: readonly string[]): CodeRow[] => codes.map((code) => ({ key: ++lastKey, code }))
  const rows = ref(rowsOf(initial.length > 0 ? initial : ['']))
  const filter = ref('')
  const codes = computed(() => rows.value.map(({ code }) => code).filter((code) => !m_isEmptyStr(code)))

  async function scan() {
    const { added, skipped } = newCodes((await m_scanCode()) ?? '', codes.value)
    rows.value.push(...rowsOf(added))
    if (added.length === 0) return skipped > 0 ? showToast(`扫描的${noun}均已存在`) : undefined
    showToast(skipped > 0 ? `添加成功${added.length}个，${skipped}个已存在跳过` : `添加${noun}成功`)
  }

  const checks: Check[] = [
    [() => codes.value.length === 0, `请至少录入一个${noun}`],
    () => {
      const repeat = firstRepeat(codes.value)
      return repeat && `${noun} "${repeat}" 重复，请检查`
    },
  ]

  return proxyRefs({
    noun,
    rows,
    filter,
    shown: computed(() =>
      m_isEmptyStr(filter.value) ? rows.value : rows.value.filter(({ code }) => code.includes(filter.value.trim())),
    ),
    /** Those of the rows that are filled, as typed. */
    codes,
    checks,
    scan,
    addBlank: () => void rows.value.unshift(...rowsOf([''])),
    /** Repeats are left for the checks to find. */
    paste: (text: string) => void (rows.value = [...rowsOf(splitCodes(text)), ...rows.value]),
    replace: (next: readonly string[]) => void (rows.value = rowsOf(next)),
    remove: ({ key }: CodeRow) => void (rows.value = rows.value.filter((row) => row.key !== key)),
  })
}

export type CodeEntry = ReturnType<typeof useCodeRows>
