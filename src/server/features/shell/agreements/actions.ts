import { agreementActions } from '@/protocol/shell/agreements'
import { refuse } from '@/server/db/refusal'
import { publicAction } from '@/server/http/action'

/** Each text is a file named after its alias. */
const TEXTS = import.meta.glob<string>('./texts/*.html', { query: '?raw', import: 'default', eager: true })

export const getSingleArticle = publicAction(agreementActions.GetSingleArticle, {
  run: (_, { call_alias }) => ({ Content: TEXTS[`./texts/${call_alias}.html`] ?? refuse('文章不存在') }),
})
