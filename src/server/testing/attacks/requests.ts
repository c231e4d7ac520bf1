/** Making up a request for an action that the demo never posts, from nothing but its schema. */
import { z } from 'zod'
import { today } from '@/domain/dates'
import type { Form } from '@/server/demo/client'

const SAMPLES = [
  '1',
  '2',
  '3',
  '11',
  '12',
  today(),
  today().slice(0, 7),
  '[]',
  '13900000000',
  'incometype',
  'customertype',
]

/** Named like ids, but free text or plain numbers. */
const NOT_RECORD_IDS = ['sort_id', 'job_id']

export function namesRecords(field: string): boolean {
  return /(^|_)ids?\d?$|[a-z]Ids?$/.test(field) && !NOT_RECORD_IDS.includes(field)
}

export function fieldsOf(schema: z.core.$ZodType): Record<string, z.core.$ZodType> {
  if (schema instanceof z.ZodObject) return schema.shape
  if (schema instanceof z.ZodPipe) return { ...fieldsOf(schema.out), ...fieldsOf(schema.in) }
  if (schema instanceof z.ZodIntersection) return { ...fieldsOf(schema.def.left), ...fieldsOf(schema.def.right) }
  return {}
}

/** Every required field, with the first sample that it takes. */
export function guessFields(schema: z.ZodType): Form {
  const required = Object.entries(fieldsOf(schema)).filter(([, field]) => !z.safeParse(field, undefined).success)
  return Object.fromEntries(
    required.map(([name, field]) => [name, SAMPLES.find((sample) => z.safeParse(field, sample).success) ?? '']),
  )
}
