import type { ArticleEntry, HelpCategory } from '@/protocol/shell/help'

interface PlacedArticle extends ArticleEntry {
  /** Where it stands in the tree. */
  path: string
}

/** In reading order: a category's own articles, then those of its sub-categories. */
export function articlesOf({ category_name, list = [], children = [] }: HelpCategory): PlacedArticle[] {
  const place = (articles: ArticleEntry[], path: string) => articles.map((article) => ({ ...article, path }))
  return [
    ...place(list, category_name),
    ...children.flatMap((child) => place(child.list ?? [], `${category_name} / ${child.sub_name}`)),
  ]
}

export function searchArticles(articles: readonly PlacedArticle[], typed: string): PlacedArticle[] {
  const keyword = typed.trim().toLowerCase()
  return keyword === '' ? [] : articles.filter(({ title }) => title.toLowerCase().includes(keyword))
}

const TAG = /<[a-z][^>]*>/gi
const IMAGE_SIZING = /\s(style|width|height)="[^"]*"/gi
const STYLE = /\sstyle="[^"]*"/i
const PIXEL_WIDTH = /([";]\s*)width:\s*[\d.]+px/gi

/** Frees an article from widths that were chosen for a wider screen. The rich-text view then sizes its pictures. */
export function fitToScreen(html: string): string {
  return html.replace(TAG, (tag) =>
    /^<img\b/i.test(tag)
      ? tag.replace(IMAGE_SIZING, '')
      : tag.replace(STYLE, (style) => style.replace(PIXEL_WIDTH, '$1max-width:100%')),
  )
}
