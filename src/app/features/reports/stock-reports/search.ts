import type { SearchOptions } from '@/app/ui/list/use-search'

/** How the reports with quick dates search. Even an empty search is in force, so one date alone is sent. */
export const QUICK_DATE_SEARCH = { sendsUnconfirmed: false, emptySearch: 'starts' } as const satisfies SearchOptions
