import { expect, test } from 'vitest'
import { ArticleServiceUrl } from '@/domain/services'
import { useTestServer } from '@/server/testing'
import { CONTENTS } from './contents'

const server = useTestServer()

test('every article of the contents opens under its own title', async () => {
  const reader = await server.register()
  for (const { id, title } of CONTENTS.flatMap((chapter) => [chapter, ...chapter.children]).flatMap(
    ({ list }) => list,
  )) {
    const { article } = await reader.ok(ArticleServiceUrl, { action: 'GetArticleDetail', id })
    expect(article).toEqual({ title, content: expect.stringContaining('<p>') })
  }
})
