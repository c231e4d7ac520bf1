import { named, type Named } from '@/domain/master-data'
import { m_getCategory } from '@/domain/values'
import { SUBJECT_SIDE, type SubjectSide } from './answers'

export const SUBJECT_SIDES = {
  [SUBJECT_SIDE.income]: { label: '收入科目', title: '选择收入科目', kind: 'incometype', returnType: 'incometype' },
  [SUBJECT_SIDE.expenditure]: {
    label: '支出科目',
    title: '选择支出科目',
    kind: 'expendituretype',
    returnType: 'spendtype',
  },
} as const satisfies Record<SubjectSide, object>

/** A first-level subject, with the second-level one where that was the choice. */
export interface Subject extends Named {
  child?: Named
}

/** As a bill's request and its record spell a subject. */
interface SubjectFields {
  category_id: number
  category_name: string
  category_id2: number
  category_name2: string
}

export function subjectOf(record: Partial<SubjectFields>): Subject | undefined {
  const parent = named(record.category_id, record.category_name)
  return parent && { ...parent, child: named(record.category_id2, record.category_name2) }
}

export function subjectText(subject: Subject | undefined): string {
  return m_getCategory(subject?.name, subject?.child?.name)
}
