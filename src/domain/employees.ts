/** The codes of the employee record. */

export const WORK_STATUS = { employed: 1, left: 2 } as const
export type WorkStatus = (typeof WORK_STATUS)[keyof typeof WORK_STATUS]

export const SEXES = ['男', '女'] as const
export type Sex = (typeof SEXES)[number]
/** A record spells the sex out; the filter sends these codes. */
export const SEX_FILTER = { male: 1, female: 2 } as const

export const CALENDAR = { gregorian: 1, lunar: 2 } as const

export const LOGIN_DENIED = {
  noRight: '没有权限设置权限,请联系管理员',
  hasLeft: '离职员工不能开启登录权限',
  noRole: '员工角色不能为空',
}
