/** Finds the actions and hooks in the features' folders, so that adding a feature edits no list. */
import { installHooks, type Registration } from './engines/hooks'
import { isAction, type Action } from './http/action'

const actionModules = import.meta.glob<object>(
  ['./features/*/*/actions.ts', './features/*/*/actions/*.ts', '!**/*.test.ts'],
  { eager: true },
)
const hookModules = import.meta.glob<Registration[]>(['./engines/*/hooks.ts', './features/*/*/hooks.ts'], {
  eager: true,
  import: 'default',
})

installHooks(Object.values(hookModules).flat())

const actionsByAddress = new Map<string, Action>()

for (const action of new Set(
  Object.values(actionModules).flatMap((module) => Object.values(module).filter(isAction)),
)) {
  const address = `${action.service}/${action.name}`
  if (actionsByAddress.has(address)) throw new Error(`Two features answer ${address}.`)
  actionsByAddress.set(address, action)
}

export const allActions = [...actionsByAddress.values()]

export function findAction(service: string, name: string): Action | undefined {
  return actionsByAddress.get(`${service}/${name}`)
}
