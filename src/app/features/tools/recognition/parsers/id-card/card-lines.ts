/** What a single line of an identity card is. All texts here are without whitespace. */

const FIELD_LABEL = /^(?:姓名|性别|民族|出生|住址|公?民?身份号?码?|号码)[:：]?$/
const CARD_WORD = /性别|民族|出生|住址|身份|号码|居民/

export const ADDRESS_CHARACTER = /[省市县区镇乡村街路巷号组栋幢室楼层院弄]/

export const isFieldLabel = (text: string) => FIELD_LABEL.test(text)

export const isPersonName = (text: string) =>
  /^[\u4e00-\u9fa5·]{2,10}$/.test(text) && !isFieldLabel(text) && !CARD_WORD.test(text)

export const isAddressLine = (text: string) =>
  /^[\u4e00-\u9fa5]{4,}$/.test(text) && !CARD_WORD.test(text) && ADDRESS_CHARACTER.test(text)
