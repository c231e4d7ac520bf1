import { showToast } from '@/app/platform/feedback'
import type { Reply, Success } from '@/protocol/declare'

export const NETWORK_FAILURE = '网络异常,请检查网络并重试'

interface Telling {
  /** How a failure is told; false keeps it silent. */
  tell?: ((message: string) => void) | false
  /** What is said when the back end cannot be reached; false says nothing. */
  offline?: string | false
}

/** The reply when it is "true". Otherwise the user is told why not, and the result is undefined. */
export async function accepted<Answer extends Reply>(
  request: Promise<Answer>,
  { tell = showToast, offline = NETWORK_FAILURE }: Telling = {},
): Promise<Extract<Answer, Success> | undefined> {
  const reply = await request.catch(() => undefined)
  if (reply && isAccepted(reply)) return reply
  const message = reply ? reply.ReturnMessage : offline
  if (tell && message !== false) tell(message)
  return undefined
}

export function isAccepted<Answer extends Reply>(reply: Answer): reply is Extract<Answer, Success> {
  return reply.ReturnValue === 'true'
}
