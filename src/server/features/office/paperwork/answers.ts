/** What was filled into an entry. The fields are always the template's; a request only gives their values. */
import { eq } from 'drizzle-orm'
import { extensionOf, kilobytesOf, type AttachmentKind } from '@/domain/attachments'
import {
  asText,
  getControlType,
  MAX_FILES,
  missingAnswer,
  optionsOf,
  type Answer,
  type AnswerFile,
} from '@/domain/form-fields'
import { visibleText } from '@/domain/visible-text'
import { date } from '@/protocol/fields'
import type { FiledAnswer, PostedAnswer, TemplateField } from '@/protocol/office/paperwork'
import { inBook, type Book } from '@/server/db/book'
import { refuse } from '@/server/db/refusal'
import type { Caller } from '@/server/engines/access'
import { addressOf, attachmentsOf, saveAttachments, uploadAt } from '@/server/engines/attachments'
import { answers, type Entry } from './tables'
import { formFieldsOf } from './template-fields'

const DAY = date()
/** Also said when a required field has been added since the form was opened. */
const OUTDATED = '模版已被修改，请返回后重新填写'

const ofEntry = (book: Book, entryId: number) => inBook(book, answers, eq(answers.entryId, entryId))

export function storedAnswers(book: Book, entryId: number) {
  return book.db.select().from(answers).where(ofEntry(book, entryId)).orderBy(answers.position).all()
}

export function filedAnswers({ book, origin }: Caller, entryId: number): FiledAnswer[] {
  const located = (file: AnswerFile) => ({ ...file, url: addressOf(origin, file.url), type: extensionOf(file.url) })
  return storedAnswers(book, entryId).map(({ fieldId, title, controlType, texts, files }) => ({
    field_id: fieldId,
    field_title: title,
    control_type: controlType,
    field_value: asText(getControlType(controlType).encode({ texts, files: files.map(located) })),
  }))
}

/** An option that has left the template may stay on an entry that chose it `before`. */
function problemOf(field: TemplateField, answer: Answer, before: string[]): string | undefined {
  const { field_title: title } = field
  const { holds, limit = MAX_FILES } = getControlType(field.control_type)
  const offered = new Set([...optionsOf(field.item_option), ...before])
  if (answer.files.length > limit) return `${title}最多上传${limit}${holds === 'pictures' ? '张图片' : '个文件'}`
  if (holds === 'options' && answer.texts.some((text) => !offered.has(text))) return `${title}的选项不存在，请重新选择`
  if (holds === 'days' && answer.texts.some((text) => text && DAY.safeParse(text).data !== text))
    return `${title}不正确`
  return missingAnswer(field, answer)
}

function storedFile(book: Book, field: TemplateField, { name, url }: AnswerFile): AnswerFile {
  const upload = uploadAt(book, url)
  const size = getControlType(field.control_type).holds === 'pictures' ? kilobytesOf(upload) : upload.size
  return { name: name || upload.storedName, size, url: upload.storedName }
}

/** Each file is listed once in the attachment manager, and keeps its place there when the entry is edited. */
function listAsAttachments(caller: Caller, kind: AttachmentKind, id: number, files: AnswerFile[]): void {
  const listed = attachmentsOf(caller, id)
  const distinct = [...new Map(files.map((file) => [file.url, file])).values()]
  const idOf = ({ url }: AnswerFile) => listed.find(({ file_path }) => file_path.endsWith(url))?.attach_id ?? 0
  const lists = {
    attach_id: distinct.map((file) => String(idOf(file))),
    attach_filename: distinct.map(({ name }) => name),
    attach_filepath: distinct.map(({ url }) => url),
    attach_filesize: distinct.map(({ size }) => String(size)),
  }
  saveAttachments(caller, { kind, id }, lists)
}

/** A form posts every field that it shows. An answer to another, since removed or switched off, stays in its place. */
export function saveAnswers(caller: Caller, entry: Entry, posted: PostedAnswer[], attachedAs: AttachmentKind): void {
  const { book } = caller
  const fields = formFieldsOf(book, entry.templateId)
  const values = new Map(posted.map(({ field_id, field_value }) => [field_id, asText(field_value)]))
  if (posted.some(({ field_id }) => !fields.some((field) => field.field_id === field_id))) refuse(OUTDATED)
  const stored = storedAnswers(book, entry.id)
  const before = new Map(stored.map(({ fieldId, texts }) => [fieldId, texts]))
  const kept = stored.filter(({ fieldId }) => !values.has(fieldId))
  const filled = fields.filter((field) => !kept.some(({ fieldId }) => fieldId === field.field_id))

  let fileCount = kept.flatMap(({ files }) => files).length
  const rows = filled.map((field) => {
    const control = getControlType(field.control_type)
    const value = values.get(field.field_id)
    const answer = control.restore(value ?? '')
    const problem = problemOf(field, answer, before.get(field.field_id) ?? [])
    if (problem) refuse(value === undefined ? OUTDATED : problem)
    fileCount += answer.files.length
    if (fileCount > MAX_FILES) refuse(`附件不能超过${MAX_FILES}个`)
    return {
      bookId: book.id,
      entryId: entry.id,
      fieldId: field.field_id,
      title: field.field_title,
      controlType: field.control_type,
      texts: answer.texts,
      files: answer.files.map((file) => storedFile(book, field, file)),
      words: visibleText(control.show(answer)),
    }
  })
  for (const answer of kept) rows.splice(answer.position, 0, answer)
  book.db.delete(answers).where(ofEntry(book, entry.id)).run()
  if (rows.length > 0)
    book.db
      .insert(answers)
      .values(rows.map((row, position) => ({ ...row, position })))
      .run()
  listAsAttachments(
    caller,
    attachedAs,
    entry.id,
    rows.flatMap(({ files }) => files),
  )
}
