/** What text recognition answers: the lines of a picture, or a numbered error. */

/** A rectangle in pixels, from the top left corner of the page as it reads. */
export interface LineBox {
  left: number
  top: number
  width: number
  height: number
}

export interface RecognizedLine extends LineBox {
  text: string
  /** From 0 to 1. */
  confidence: number
}

/** The picture turned and levelled, so that its text runs from left to right. */
export interface RecognizedPage {
  lines: RecognizedLine[]
  width: number
  height: number
}

export interface RecognitionResult extends RecognizedPage {
  /** In reading order; the lines of one printed row share their `top`. */
  lines: RecognizedLine[]
  fullText: string
}

const FAILURES = {
  unreadablePicture: { errCode: 9010001, errMsg: '图片无法读取' },
  engine: { errCode: 9010002, errMsg: '识别引擎异常' },
  download: { errCode: 9010003, errMsg: '识别模型下载失败' },
  timeout: { errCode: 9010004, errMsg: '识别超时' },
  noText: { errCode: 9010005, errMsg: '图片中没有文字' },
} as const

export type RecognitionFailure = keyof typeof FAILURES

export class RecognitionError extends Error {
  readonly failure: RecognitionFailure
  readonly errCode: number

  constructor(failure: RecognitionFailure, cause?: unknown) {
    super(FAILURES[failure].errMsg, { cause })
    this.failure = failure
    this.errCode = FAILURES[failure].errCode
  }
}
