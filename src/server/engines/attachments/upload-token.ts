/** An upload names no book. Its token does, and is good only together with the sign-in key that it was made for. */
import { createHmac } from 'node:crypto'

export function uploadToken(key: string, bookId: number): string {
  return `${bookId}.${createHmac('sha256', key).update(`upload ${bookId}`).digest('hex')}`
}

export function bookOfUploadToken(key: string, token: string): number | undefined {
  const bookId = Number.parseInt(token, 10)
  return token === uploadToken(key, bookId) ? bookId : undefined
}
