/** Yes and no as they travel: a number in records, a text in `action_list`. */

export function bit(isSet: boolean | undefined): 0 | 1 {
  return isSet ? 1 : 0
}

export function bitText(isSet: boolean): '0' | '1' {
  return isSet ? '1' : '0'
}
