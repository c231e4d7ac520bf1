import { captured, firstFound, withoutWhitespace } from '../text'

const GROUPS =
  `汉 蒙古 回 藏 维吾尔 苗 彝 壮 布依 朝鲜 满 侗 瑶 白 土家 哈尼 哈萨克 傣 黎 傈僳 佤 畲 高山 拉祜 水 东乡 纳西 景颇
  柯尔克孜 土 达斡尔 仫佬 羌 布朗 撒拉 毛南 仡佬 锡伯 阿昌 普米 塔吉克 怒 乌孜别克 俄罗斯 鄂温克 德昂 保安 裕固 京 塔塔尔 独龙
  鄂伦春 赫哲 门巴 珞巴 基诺`.split(/\s+/)

const LONGEST_SEX_ROW = 8

const groupNamed = (text: string) => GROUPS.find((group) => text === group || text === `${group}族`)

/** Sex and ethnicity share a row, which is all that is left when their labels were not read. */
function groupBesideSex(text: string) {
  if (text.length > LONGEST_SEX_ROW || !/[男女]/.test(text)) return undefined
  return GROUPS.find((group) => (group === '汉' ? text.endsWith(group) : text.includes(`${group}族`)))
}

export function findEthnicity(texts: readonly string[]): string {
  const compact = texts.map(withoutWhitespace)
  const group =
    groupNamed(captured(texts.join('\n'), /民\s*族[\s:：]*([\u4e00-\u9fa5]{1,6})/)) ||
    firstFound(compact, groupNamed) ||
    firstFound(compact, groupBesideSex)
  return group && `${group}族`
}
