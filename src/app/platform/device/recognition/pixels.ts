import { RecognitionError } from './result'

/** A phone's photo has several times the pixels that its text needs. */
const LONGEST_SIDE = 2000

/** The picture scaled down, and by how much. */
export async function decodePicture(picture: Blob) {
  const bitmap = await createImageBitmap(picture).catch((error: unknown) => {
    throw new RecognitionError('unreadablePicture', error)
  })
  const { width, height } = bitmap
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * scale)
  canvas.height = Math.ceil(height * scale)
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new RecognitionError('engine')
  // Transparent pixels would otherwise read as black, and hide black text.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height)
  bitmap.close()
  return { pixels: context.getImageData(0, 0, canvas.width, canvas.height), scale }
}
