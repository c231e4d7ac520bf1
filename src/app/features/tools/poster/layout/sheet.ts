/**
 * What all posters share: a white card on a grey ground, 600 wide, that ends in one closing line. A poster leaves
 * the app as a picture, so its colours and sizes are its own and not the theme's.
 */
import type { BoxShape, Drawing, Shape } from '@/app/platform/device/drawing'

const WIDTH = 600
export const CENTRE = WIDTH / 2
export const LEFT = 50
export const RIGHT = WIDTH - LEFT
export const CONTENT_WIDTH = RIGHT - LEFT
/** From the closing line's baseline to the foot of the poster. */
const FOOT_HEIGHT = 100

export const INK = { strong: '#1A1A1A', normal: '#333333', soft: '#666666', muted: '#999999' }
export const TITLE = { y: 96, size: 30, color: INK.strong, stroke: 1.5 }

/** A stretch of a poster: what it draws, and where the next one begins. */
export interface Block {
  shapes: Shape[]
  bottom: number
}
export type BlockAt = (top: number) => Block

/** Lays the blocks out one under the other. */
export function stack(blocks: readonly (BlockAt | false)[]): BlockAt {
  return (top) => {
    const whole: Block = { shapes: [], bottom: top }
    for (const blockAt of blocks) {
      if (!blockAt) continue
      const { shapes, bottom } = blockAt(whole.bottom)
      whole.shapes.push(...shapes)
      whole.bottom = bottom
    }
    return whole
  }
}

export function rule(y: number, color = '#EEEEEE'): BoxShape {
  return { x: LEFT, y, width: CONTENT_WIDTH, height: 2, color }
}

export function sheet(content: readonly Shape[], closingLine: number): Drawing {
  const height = closingLine + FOOT_HEIGHT
  return {
    width: WIDTH,
    height,
    shapes: [
      { x: 0, y: 0, width: WIDTH, height, color: '#F2F3F5' },
      { x: 28, y: 28, width: 544, height: height - 88, color: '#FFFFFF', radius: 24 },
      ...content,
      { text: '生意记账，就用簿翎舟APP', x: CENTRE, y: closingLine, size: 20, color: '#BBBBBB', align: 'center' },
    ],
  }
}
