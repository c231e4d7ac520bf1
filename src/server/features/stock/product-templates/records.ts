import { eq } from 'drizzle-orm'
import { formColumns, type CustomOrderType, type TemplateColumn } from '@/domain/template-columns'
import { bookRecords, type Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import {
  customProducts,
  libraryFields,
  productTemplates,
  templateVersions,
  type ProductTemplate,
} from '@/server/db/tables/product-templates'

export const fieldRecords = bookRecords(libraryFields, '属性')
export const templateRecords = bookRecords(productTemplates, '产品模板')
export const versionRecords = bookRecords(templateVersions, '模板版本')
export const productRecords = bookRecords(customProducts, '产品')

interface ColumnChoice {
  /** The latest by default. */
  version?: number | null
  /** Without it, all columns. */
  orderType?: CustomOrderType | null
}

export function columnsAt(
  book: Book,
  template: ProductTemplate,
  { version, orderType }: ColumnChoice = {},
): TemplateColumn[] {
  const [stored] = versionRecords.all(
    book,
    eq(templateVersions.templateId, template.id),
    eq(templateVersions.version, version ?? template.version),
  )
  return stored ? formColumns(stored.columns, orderType ?? undefined) : refuse('模板版本不存在')
}
