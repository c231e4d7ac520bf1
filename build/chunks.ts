/**
 * Left to itself, the bundler makes a file of nearly every shared module, and a page then needs a hundred files.
 * Instead, what several pages use comes in one file with the home tab, and a page fetches little more than its own.
 */
import type { Rolldown } from 'vite'

const SEVERAL_PAGES = 4

/** A module goes into the first group that takes it, along with what it imports. */
export const CHUNK_GROUPS: Rolldown.CodeSplittingGroup[] = [
  { name: 'start', tags: ['$initial'] },
  { name: 'sign-in', test: /LoginPage\.vue$/ },
  { name: 'shared', minShareCount: SEVERAL_PAGES },
]
