import type { RowProps } from '@/app/ui/form/row'

/** Each row has its usual label, and "请选择" before it as its placeholder. */
export interface RecordRowProps extends Partial<RowProps> {
  placeholder?: string
}
