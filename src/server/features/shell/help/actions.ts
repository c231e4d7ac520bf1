import { helpActions } from '@/protocol/shell/help'
import { refuse } from '@/server/db/refusal'
import { action } from '@/server/http/action'
import { CONTENTS } from './contents'

const TEXTS = import.meta.glob<string>('./texts/*.html', { query: '?raw', import: 'default', eager: true })
const ARTICLES = CONTENTS.flatMap((chapter) => [chapter, ...chapter.children]).flatMap(({ list }) => list)

export const getQuestionCategoryList = action(helpActions.GetQuestionCategoryList, {
  right: 'none',
  run: () => ({ categories: CONTENTS }),
})

export const getArticleDetail = action(helpActions.GetArticleDetail, {
  right: 'none',
  run(_, { id }) {
    const { title, file } = ARTICLES.find((article) => article.id === id) ?? refuse('文章不存在')
    return { article: { title, content: TEXTS[`./texts/${file}.html`] ?? refuse('文章不存在') } }
  },
})
