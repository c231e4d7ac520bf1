const HEAD = Buffer.from(
  '524946460000000057454250565038580a00000012000000000000000000414e494d06000000000000000000',
  'hex',
)
const FRAME = Buffer.from(
  '414e4d46260000000000000000000000000000000a0000005650384c0e0000002f00000010071011050c4444ff03',
  'hex',
)

/** A WebP of one pixel. The time that it takes to read grows with the square of its frames. */
function animation(frames: number) {
  const picture = Buffer.concat([HEAD, Buffer.alloc(frames * FRAME.length, FRAME)])
  picture.writeUInt32LE(picture.length - 8, 4)
  return picture
}

export const quickPicture = animation(1)
/** Takes minutes to read. */
export const tediousPicture = animation(300_000)
