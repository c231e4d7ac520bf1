import type { Tone } from '@/app/platform/tone'
import { REQUEST_STATUS, REQUEST_STATUS_NAMES, type RequestStatus } from '@/domain/paperwork'
import type { RequestRow } from '@/protocol/office/approvals'

const TONES: Partial<Record<RequestStatus, Tone>> = {
  [REQUEST_STATUS.Pending]: 'primary',
  [REQUEST_STATUS.Rejected]: 'danger',
  [REQUEST_STATUS.Passed]: 'success',
}

/** The back end's own words come first; the colour always follows the code. */
export const getStatusCn = ({ status, status_cn }: RequestRow) => status_cn || REQUEST_STATUS_NAMES[status]
export const statusTone = ({ status }: RequestRow) => TONES[status] ?? 'muted'
