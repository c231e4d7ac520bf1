import { showImagePreview } from 'vant'

/** Shows the pictures full screen, to be swiped through and zoomed. Going back closes it. */
export function previewPictures(addresses: readonly string[], startAt = 0): void {
  if (addresses.length === 0) return
  showImagePreview({ images: [...addresses], startPosition: startAt, closeable: true, closeOnPopstate: false })
}
