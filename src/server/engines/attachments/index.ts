/** Uploaded files, and their place on records of any kind. */
export { addAttachment, attachmentsOf, moveAttachments, removeAttachments, saveAttachments } from './attachments'
export { discardFile, locateFile, makeThumbnail, storeFile, type StoredFile } from './file-store'
export { attachmentGuards, attachmentPage } from './search'
export { bookOfUploadToken, uploadToken } from './upload-token'
export {
  addressOf,
  discardFilesWithCompany,
  FILE_ROUTES,
  findUpload,
  pictureColumns,
  recordUpload,
  sweepUnfinishedUploads,
  uploadAt,
  wipeWithFiles,
} from './uploads'
