import { z } from 'zod'
import { ArticleServiceUrl } from '@/domain/services'
import { declareActions, reply, type Declared } from '../declare'
import { id } from '../fields'

export interface ArticleEntry {
  id: number
  title: string
}

export interface HelpCategory {
  category_name: string
  /** The articles filed directly under it. */
  list?: ArticleEntry[]
  children?: { sub_name: string; list?: ArticleEntry[] }[]
}

export const helpActions = declareActions(ArticleServiceUrl, {
  GetQuestionCategoryList: { request: z.object({}), reply: reply<{ categories?: HelpCategory[] }>() },
  /** `content` is HTML. */
  GetArticleDetail: {
    request: z.object({ id: id('文章') }),
    reply: reply<{ article?: { title: string; content: string } }>(),
  },
})

declare module '../declare' {
  interface ArticleService extends Declared<typeof helpActions> {}
}
