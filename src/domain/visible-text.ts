const UNSEEN = /[\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u
/** Line breaks and tabs, the form of a character or an emoji, and the joint inside an emoji. */
const SHAPING = [
  /[\t\n\r]/u,
  /(?<=[\p{Emoji}\p{Script=Han}])\p{Variation_Selector}/u,
  /(?<=[\p{Emoji}\p{Variation_Selector}])\u200D\p{Extended_Pictographic}/u,
]
const INVISIBLE = new RegExp(`(?!${SHAPING.map(({ source }) => source).join('|')})${UNSEEN.source}`, 'gu')

/** Trimmed, and without the characters that could make a name blank, pass for another or read backwards. */
export function visibleText(text: string): string {
  return text.replace(INVISIBLE, '').trim()
}
