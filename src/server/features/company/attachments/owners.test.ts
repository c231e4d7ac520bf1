import { expect, test } from 'vitest'
import { FinanceServiceUrl } from '@/domain/services'
import type { Form } from '@/server/demo/client'
import { playDemo } from '@/server/demo/company'
import { membershipIn } from '@/server/engines/access'
import { recordUpload } from '@/server/engines/attachments'
import { findAction } from '@/server/registry'
import { useTestServer } from '@/server/testing'
import { fieldsOf } from '@/server/testing/attacks/requests'

const server = useTestServer()

/** Its files come with its fields, which the lists only repeat. */
const IGNORES_THE_LISTS = 'SaveWorkflowInstance'

test('whatever save of the demo takes attachments, they reach the list of all attachments', async () => {
  const posted: string[] = []
  function sendWithPaper(service: string, form: Form) {
    const action = findAction(service, form.action ?? '')
    if (!action || action.name === IGNORES_THE_LISTS || !('attach_filepath' in fieldsOf(action.request)))
      return server.send(service, form)
    const name = `${form.action}-${form.add_type ?? ''}-${posted.length}.pdf`
    recordUpload(membershipIn(server.db, Number(form.userId), Number(form.book_id)).book, {
      storedName: name,
      size: 1,
    })
    posted.push(name)
    return server.send(service, {
      ...form,
      attach_id: '0',
      attach_filename: name,
      attach_filepath: name,
      attach_filesize: '1',
    })
  }
  const { owner } = await playDemo({ ...server, send: sendWithPaper })
  const { AttachList } = await owner.ok(FinanceServiceUrl, { action: 'GetAttachList' })
  const actionsOf = (names: string[]) => new Set(names.map((name) => name.replace(/-\d+\.pdf$/, '')))

  expect(posted).not.toHaveLength(0)
  expect([...actionsOf(AttachList.map((row) => row.file_name))]).toEqual(expect.arrayContaining([...actionsOf(posted)]))
})
