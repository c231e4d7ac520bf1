import type { Tone } from '@/app/platform/tone'

interface FileIcon {
  icon: string
  tone: Tone
}

const KINDS: (FileIcon & { extensions: string[] })[] = [
  { extensions: ['rar', 'zip', '7z'], icon: 'ri-file-zip-fill', tone: 'warning' },
  { extensions: ['doc', 'docx'], icon: 'ri-file-word-2-fill', tone: 'primary' },
  { extensions: ['xls', 'xlsx'], icon: 'ri-file-excel-2-fill', tone: 'success' },
  { extensions: ['pdf'], icon: 'ri-file-pdf-2-fill', tone: 'danger' },
  { extensions: ['txt'], icon: 'ri-file-text-fill', tone: 'teal' },
]
const OTHER: FileIcon = { icon: 'ri-file-3-fill', tone: 'muted' }

export function fileIcon(extension: string): FileIcon {
  return KINDS.find((kind) => kind.extensions.includes(extension)) ?? OTHER
}
