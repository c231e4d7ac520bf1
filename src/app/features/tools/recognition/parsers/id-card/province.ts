/** An address begins with its province; this mends a misread one and drops stray characters before it. */
import { highest } from '../ranking'

const PROVINCES =
  `内蒙古 广西 西藏 宁夏 新疆 黑龙江 吉林 辽宁 河北 山西 陕西 甘肃 青海 山东 江苏 浙江 安徽 福建 江西 河南 湖北 湖南
  广东 海南 四川 贵州 云南 北京 天津 上海 重庆 香港 澳门 台湾`.split(/\s+/)

const MISREADINGS = Object.entries({
  胡南: '湖南',
  汻南: '湖南',
  湖比: '湖北',
  河此: '河北',
  山硒: '山西',
  四穿: '四川',
  云比: '云南',
  贵并: '贵州',
  河海: '河南',
})

const ADMINISTRATIVE = /[省市县区镇乡]/
const MISREADING_REACH = 8
const PROVINCE_REACH = 5

const beginsWithProvince = (address: string) => PROVINCES.some((province) => address.startsWith(province))

function mendMisreading(address: string) {
  for (const [wrong, right] of MISREADINGS) {
    const at = address.slice(0, MISREADING_REACH).indexOf(wrong)
    if (at >= 0 && ADMINISTRATIVE.test(address.charAt(at + wrong.length))) return address.replace(wrong, right)
  }
  return address
}

function fromProvince(address: string) {
  const end = address.search(ADMINISTRATIVE)
  const start = Math.max(0, end - PROVINCE_REACH)
  const before = address.slice(start, end + 1)
  const nearest = highest(
    PROVINCES.filter((province) => before.includes(province)),
    (province) => before.lastIndexOf(province) + province.length,
  )
  return nearest ? address.slice(start + before.lastIndexOf(nearest)) : address
}

export function fixProvince(address: string): string {
  if (beginsWithProvince(address)) return address
  const mended = mendMisreading(address)
  return beginsWithProvince(mended) ? mended : fromProvince(mended)
}
