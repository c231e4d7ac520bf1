/** The network: form posts and file uploads. Neither rejects; a request that got no answer has status 0. */
import { presentFields } from '@/domain/records'

type FormFields = Readonly<Record<string, unknown>>

export const HTTP_OK = 200

export interface Answer {
  status: number
  text: string
}

const NO_ANSWER: Answer = { status: 0, text: '' }
const DEFAULT_TIMEOUT_MS = 60_000

interface SendOptions {
  headers?: Record<string, string>
  /** In milliseconds. That of an upload begins again whenever some of it has gone out: slow is not dead. */
  timeout?: number
  onProgress?(percent: number): void
  signal?: AbortSignal
}

function send(url: string, body: URLSearchParams | FormData, options: SendOptions): Promise<Answer> {
  const { headers = {}, timeout = DEFAULT_TIMEOUT_MS, onProgress, signal } = options
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve(NO_ANSWER)
    const request = new XMLHttpRequest()
    request.open('POST', url)
    request.timeout = timeout
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    if (body instanceof FormData) {
      const start = performance.now()
      request.upload.addEventListener('progress', ({ loaded, total }) => {
        request.timeout = performance.now() - start + timeout
        onProgress?.(Math.round((loaded / total) * 100))
      })
    }
    request.addEventListener('loadend', () =>
      resolve(request.status === 0 ? NO_ANSWER : { status: request.status, text: request.responseText }),
    )
    signal?.addEventListener('abort', () => request.abort())
    request.send(body)
  })
}

export function postForm(url: string, fields: FormFields, options: SendOptions = {}): Promise<Answer> {
  return send(url, new URLSearchParams(presentFields(fields)), options)
}

/** The fields go ahead of the file, so that the receiver can check who is sending before it takes the bytes. */
export function uploadFile(
  url: string,
  fields: FormFields,
  part: { name: string; file: File },
  options: SendOptions = {},
): Promise<Answer> {
  const body = new FormData()
  for (const [name, value] of presentFields(fields)) body.append(name, value)
  body.append(part.name, part.file)
  return send(url, body, options)
}

/** 128 random bits as hexadecimal text. Unlike `randomUUID`, this works on plain HTTP too. */
export function randomId(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
