/** Never run: the type check fails if one of these wrong calls comes to compile. */
import { navigateTo } from './navigation'
import { usePage } from './page'

// @ts-expect-error A field is misspelt.
void navigateTo('addProject', { projectId: 1 })
// @ts-expect-error A needed field is missing.
void navigateTo('billDetail', { id: 1 })
// @ts-expect-error The whole query is missing.
void navigateTo('projectDetail')
// @ts-expect-error A picker is checked against the query declared beside its answer.
void navigateTo('addWorkerRole', { id: 1 })
// @ts-expect-error The page reads a field that no caller gives.
void usePage<'projectDetail'>().query.id
// @ts-expect-error A page that is not named reads nothing.
void usePage().query.id
