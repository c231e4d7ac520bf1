/** The inputs of a form that is built from a template. Each field of pictures or files has its own uploads. */
import { effectScope, shallowRef, type Ref } from 'vue'
import { storedEntry, type Entry as Upload } from '@/app/ui/attachments/attachment-entries'
import { useAttachments, type Attachments } from '@/app/ui/attachments/use-attachments'
import { getControlType, missingAnswer, type Answer } from '@/domain/form-fields'
import type { TemplateField } from '@/protocol/office/paperwork'

type Field = TemplateField & { field_value?: string }

export interface FieldInput {
  field: TemplateField
  texts: Ref<string[]>
  attachments: Attachments
}

function inputFor(field: Field): FieldInput {
  const { holds, limit, restore } = getControlType(field.control_type)
  const { texts, files } = restore(field.field_value ?? '')
  const attachments = useAttachments({ limit, isPublic: true })
  attachments[holds === 'pictures' ? 'pictures' : 'files'].value = files.map(({ name, size, url }) =>
    storedEntry({ attach_id: 0, file_name: name, file_size: size, file_path: url }),
  )
  return { field, texts: shallowRef(texts), attachments }
}

const uploadsOf = ({ attachments }: FieldInput): Upload[] => [...attachments.pictures.value, ...attachments.files.value]

function answerOf(input: FieldInput): Answer {
  return {
    texts: input.texts.value,
    files: uploadsOf(input).map(({ name, size, path }) => ({ name, size, url: path })),
  }
}

function problemOf(input: FieldInput): string | undefined {
  const { field, attachments } = input
  const hasPicture = (state: Upload['status']) => attachments.pictures.value.some(({ status }) => status === state)
  if (hasPicture('sending')) return `${field.field_title}图片正在上传中，请稍候`
  if (hasPicture('failed')) return `${field.field_title}图片上传失败，请重新上传`
  if (attachments.files.value.some(({ status }) => status !== 'done'))
    return `${field.field_title}附件正在上传中，请稍候`
  return missingAnswer(field, answerOf(input))
}

export function useFormFields() {
  // The fields arrive after the page has been set up, yet their uploads must end with it.
  const scope = effectScope()
  const inputs = shallowRef<FieldInput[]>([])
  return {
    inputs,
    build: (fields: readonly Field[]) => scope.run(() => (inputs.value = fields.map(inputFor))),
    check: () => inputs.value.map(problemOf).find(Boolean),
    uploads: () => inputs.value.flatMap(uploadsOf),
    filled: () =>
      inputs.value.map((input) => ({
        ...input.field,
        field_value: getControlType(input.field.control_type).encode(answerOf(input)),
      })),
  }
}
