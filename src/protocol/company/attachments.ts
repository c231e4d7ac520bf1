/** A file goes to the file service as soon as it is chosen; the save of its record then names it by its path. */
import { z } from 'zod'
import { FILE_TYPE } from '@/domain/attachments'
import { FinanceServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { blankable, date, integer, oneOf, paging, text, verbatim } from '../fields'

/** An entry of a record's `attach_list`. */
export interface Attachment {
  attach_id: number
  file_name: string
  /** Works as it is for a picture's or a download's address. */
  file_path: string
  /** A picture's thumbnail; for any other file the same as `file_path`. */
  file_path_t: string
  /** In bytes. */
  file_size: number
  /** In lower case, without the point. */
  file_ext: string
}

/** A row of the list of all the book's attachments. */
export interface AttachmentRow extends Pick<Attachment, 'file_name' | 'file_path' | 'file_path_t'> {
  id: number
  add_time: string
}

/** The file service's answer to `UploadAttach`. */
export interface UploadReply {
  ReturnValue: 'true' | 'false'
  ReturnMessage: string
  AttachPath?: string
}

const commaList = verbatim('附件信息', 100_000)
  .transform((joined) => (joined === '' ? [] : joined.split(',')))
  .optional()

/** Spread into the request of a save: four lists, entry for entry. Without them the attachments stay as they are. */
export const attachmentFields = {
  attach_id: commaList,
  attach_filename: commaList,
  attach_filepath: commaList,
  attach_filesize: commaList,
}

export type AttachmentParams = z.input<z.ZodObject<typeof attachmentFields>>
export type AttachmentLists = z.output<z.ZodObject<typeof attachmentFields>>

export const attachmentActions = declareActions(FinanceServiceUrl, {
  GetAttachServiceInfo: { request: z.object({}), reply: reply<{ Token: string; FileServiceUrl: string }>() },
  GetAttachList: {
    request: z.object({
      ...paging,
      keyword: text('关键词', 100),
      start_time: blankable(date('上传日期')),
      end_time: blankable(date('上传日期')),
      attach_type: blankable(integer('附件类型', { min: 1 })),
      file_type: blankable(oneOf(Object.values(FILE_TYPE), '文件类型')),
    }),
    reply: reply<{ AttachList: AttachmentRow[]; RecordCount: number }>(),
  },
})

declare module '../declare' {
  interface FinanceService extends Declared<typeof attachmentActions> {}
}
