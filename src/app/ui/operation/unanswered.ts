/**
 * A write that got no reply may have been carried out all the same. It keeps its key while its page is open, so that
 * the same fields, sent again, get the first reply. The success of a later write ends it: a switch that was turned on
 * and off can be turned on again. A refusal changes nothing, and so ends only what it answers. Only a form's save
 * outlasts what is written on other pages, such as a new account added from its picker.
 */
import { withinWrite, type Write } from '@/app/core/http'
import { showConfirm } from '@/app/platform/feedback'
import type { Page } from '@/app/platform/page'
import { randomId } from '@/app/platform/transport'
import { TRY_SEPARATOR } from '@/domain/edit-version'

interface SentWrite {
  page: Pick<Page, 'id' | 'isOpen'>
  request: string
  key: string
  isSave: boolean
}

const QUESTION = '上次提交没有收到回复，可能已经保存成功。确定再次提交吗？'

let unanswered: readonly SentWrite[] = []

function keep(sent: readonly SentWrite[]) {
  unanswered = [...unanswered, ...sent].filter(({ page }) => page.isOpen.value)
}

type Outcome = 'success' | 'refusal' | 'no reply'

interface WriteOptions extends Pick<Write, 'fields'>, Pick<SentWrite, 'page' | 'isSave'> {}

/** Sends a write. A save whose fields have changed since one without a reply waits for the user's word. */
export function sendWrite<Answer>({ page, isSave, fields }: WriteOptions, send: () => Promise<Answer>) {
  const earlier = unanswered.filter((write) => write.page.id === page.id)
  const sent: SentWrite[] = []
  const repeats: SentWrite[] = []
  let agreed: Promise<boolean> | undefined

  function keyFor(request: string): string | Promise<string> {
    const repeated = earlier.find((write) => write.request === request)
    if (repeated) {
      repeats.push(repeated)
      return repeated.key
    }
    const lastSave = isSave && earlier.findLast((write) => write.isSave)
    // So that the back end knows what is the form's own work.
    const key = lastSave ? lastSave.key + TRY_SEPARATOR + randomId() : randomId()
    sent.push({ page, request, key, isSave })
    if (!lastSave) return key
    agreed ??= showConfirm({ message: QUESTION })
    return agreed.then((isAgreed) => (isAgreed ? key : new Promise(() => {})))
  }

  function end(outcome: Outcome) {
    if (outcome === 'no reply') keep(sent)
    else if (outcome === 'refusal') unanswered = unanswered.filter((write) => !repeats.includes(write))
    else unanswered = unanswered.filter((write) => write.isSave && write.page.id !== page.id)
  }

  const reply = withinWrite({ keyFor, fields }, send)
  return {
    reply,
    /** False when the user would rather not send it: then there will be no reply. */
    agreed: agreed ?? true,
    end,
  }
}
