import { SUBJECT_KINDS, type SubjectKind } from '@/domain/master-data'
import { bookCreated } from '@/server/engines/access'
import { appendCategory } from '@/server/features/master-data/categories'

/** Each first-level subject with its second level. */
const DEFAULT_SUBJECTS: Record<SubjectKind, Record<string, string[]>> = {
  incometype: { 销售收入: [], 服务收入: [], 利息收入: [] },
  expendituretype: {
    采购支出: [],
    人员费用: ['工资', '社保', '福利'],
    办公费用: ['办公用品', '通讯费', '快递费'],
    差旅费: [],
    房租水电: [],
    税费: [],
    折旧费: [],
  },
}

/** Whatever the user does to a tree, it keeps this one subject to book against. */
const SYSTEM_SUBJECTS: Record<SubjectKind, string> = { incometype: '其他收入', expendituretype: '其他支出' }

export default [
  bookCreated.add((book) => {
    for (const kind of SUBJECT_KINDS) {
      for (const [name, children] of Object.entries(DEFAULT_SUBJECTS[kind])) {
        const parent = appendCategory(book, { kind, parentId: null }, name)
        for (const child of children) appendCategory(book, { kind, parentId: parent.id }, child)
      }
      appendCategory(book, { kind, parentId: null }, SYSTEM_SUBJECTS[kind], true)
    }
  }),
]
