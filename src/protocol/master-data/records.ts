/** Request fields that the lists and saves of all master data share. */
import { z } from 'zod'
import { DEFAULT_SORT, MAX_SORT, VISIBILITY } from '@/domain/master-data'
import { blankable, flag, id, integer, json, oneOf, text } from '../fields'

export type Visibility = (typeof VISIBILITY)[keyof typeof VISIBILITY]

/** `is_selector` marks the request of a picker, which is offered only what may be chosen. */
export const searchFields = { keyword: text('关键词'), is_selector: flag() }

export const visibility = () => oneOf(Object.values(VISIBILITY), '状态')

export const sortNumber = () =>
  blankable(integer('排序', { min: -MAX_SORT, max: MAX_SORT })).transform((sort) => sort ?? DEFAULT_SORT)

/** The staff in charge, as JSON text of their employee ids. */
export const staffIds = () => json(z.array(id('负责员工'), { error: '负责员工不正确' }), '负责员工')
