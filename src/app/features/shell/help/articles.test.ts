import { expect, test } from 'vitest'
import { articlesOf, fitToScreen, searchArticles } from './articles'

test('the search ignores case and blanks, and tells where each article stands', () => {
  const articles = articlesOf({
    category_name: '记账',
    list: [{ id: 1, title: '收入' }],
    children: [{ sub_name: '空' }, { sub_name: '识别', list: [{ id: 2, title: '使用ocr' }] }],
  })
  expect(searchArticles(articles, ' OCR ')).toEqual([{ id: 2, title: '使用ocr', path: '记账 / 识别' }])
  expect(searchArticles(articles, ' ')).toEqual([])
})

test.each([
  ['<IMG width="900" src="a.png" style="width:9px" height="5">', '<IMG src="a.png">'],
  ['<td style="color:red; WIDTH: 60.5px">', '<td style="color:red; max-width:100%">'],
  ['<p style="width:9px">width:9px</p>', '<p style="max-width:100%">width:9px</p>'],
  ['<p style="max-width:600px;border-width:1px">', '<p style="max-width:600px;border-width:1px">'],
])('%s fits the screen as %s', (html, fitted) => {
  expect(fitToScreen(html)).toBe(fitted)
})
