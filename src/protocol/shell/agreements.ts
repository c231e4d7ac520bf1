import { z } from 'zod'
import { ArticleServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { requiredText } from '../fields'

export const agreementActions = declareActions(ArticleServiceUrl, {
  /** `Content` is HTML. */
  GetSingleArticle: {
    request: z.object({ call_alias: requiredText('文章别名') }),
    reply: reply<{ Content: string }>(),
  },
})

declare module '../declare' {
  interface ArticleService extends Declared<typeof agreementActions> {}
}
