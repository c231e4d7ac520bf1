/**
 * A posted form, whose values are decoded only when something reads them. The fields that say who sends it stand at its
 * end, so a stranger can post as much as anyone; this way it costs nothing but the room.
 */
import { refuse } from '@/server/db/refusal'
import { MALFORMED } from './envelope'

const MOST_FIELDS = 1000
const [PLUS, SPACE = 0] = Buffer.from('+ ')

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return refuse(MALFORMED)
  }
}

/** Changes the body, which can be read again all the same. */
export function readForm(body: Buffer = Buffer.of()): object {
  // In a form, "+" is a space. Among bytes it is replaced a hundred times as fast as in a text.
  for (let place = body.indexOf('+'); place >= 0 && place < body.length; place++)
    if (body[place] === PLUS) body[place] = SPACE
  const pairs = body.toString().split('&', MOST_FIELDS + 1)
  if (pairs.length > MOST_FIELDS) refuse(MALFORMED)
  const fields = {}
  for (const pair of pairs) {
    const [name = ''] = pair.split('=', 1)
    const get = () => decoded(pair.slice(name.length + 1))
    Object.defineProperty(fields, name, { get, enumerable: true, configurable: true })
  }
  return fields
}
