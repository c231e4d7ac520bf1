/** Fetching a file with progress. */

const STALL_TIMEOUT_MS = 60_000

/** Resolves only on HTTP 200. A slow download may take as long as it needs; one that stalls is given up. */
export function download(url: URL, onProgress?: (percent: number) => void, signal?: AbortSignal): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    const watch = () => setTimeout(() => request.abort(), STALL_TIMEOUT_MS)
    let stall = watch()
    signal?.addEventListener('abort', () => request.abort())
    request.open('GET', url)
    request.responseType = 'blob'
    request.addEventListener('progress', ({ loaded, total }) => {
      clearTimeout(stall)
      stall = watch()
      if (total > 0 && request.status === 200) onProgress?.(Math.floor((loaded / total) * 100))
    })
    request.addEventListener('loadend', () => {
      clearTimeout(stall)
      if (request.status === 200) resolve(request.response)
      else reject(new Error(`Download failed with status ${request.status}`))
    })
    request.send()
  })
}
