type ShareOutcome = 'shared' | 'cancelled' | 'unsupported'

/** Hands a file to the system's share sheet. Where there is none, callers can offer `saveFile` instead. */
export async function shareFile(file: File): Promise<ShareOutcome> {
  const content = { files: [file] }
  if (!('canShare' in navigator) || !navigator.canShare(content)) return 'unsupported'
  try {
    await navigator.share(content)
    return 'shared'
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError' ? 'cancelled' : 'unsupported'
  }
}
