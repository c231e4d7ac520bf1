import { showResult, showTip, showToast } from '@/app/platform/feedback'

/** A tip is the bar at the top, a toast is plain text in the middle, and a result is a toast with a tick. */
const STYLES = { tip: showTip, toast: showToast, result: showResult, silent: () => {} }

export type MessageStyle = keyof typeof STYLES

export function say(style: MessageStyle, message: string): void {
  STYLES[style](message)
}
