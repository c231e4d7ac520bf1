/**
 * An action names its right and does its work; the dispatcher does the rest. `run` is synchronous and is one
 * transaction. Slow work (hashing, files, sending) goes in `prepare`, which runs before it and outside it.
 */
import type { z } from 'zod'
import type { Right } from '@/domain/permissions'
import type { ActionDeclaration } from '@/protocol/declare'
import type { Caller, Visit } from '@/server/engines/access'

/** One right, any of several, or 'none' for what every member of the book may do. */
export type Needed = Right | readonly Right[] | 'none'

/** 'by record' says that only the stored record tells the right, and that `run` calls `requireRight` itself. */
type RightRule<Request> = Needed | 'by record' | ((request: Request, caller: Caller) => Needed)

/** A success may carry its own message beside its data. */
type Answer<Data> = Data | (Data extends object ? Data & { ReturnMessage: string } : { ReturnMessage: string })

interface Steps<Context, Request, Data, Prepared> {
  prepare?: (context: Context, request: Request) => Promise<Prepared>
  run: (context: Context, request: Request, prepared: Prepared) => Answer<Data>
}

interface MemberSteps<Request, Data, Prepared> extends Steps<Caller, Request, Data, Prepared> {
  right: RightRule<Request>
  /** Runs in another of the user's books when the one they were in has gone. */
  outlivesBook?: true
}

export interface MemberAction extends ActionDeclaration, MemberSteps<unknown, object | void, unknown> {
  isPublic: false
}

export interface PublicAction extends ActionDeclaration, Steps<Visit, unknown, object | void, unknown> {
  isPublic: true
}

export type Action = MemberAction | PublicAction

export function action<Schema extends z.ZodType, Data, Prepared = undefined>(
  declaration: ActionDeclaration<Schema, Data>,
  steps: MemberSteps<z.output<Schema>, NoInfer<Data>, Prepared>,
): MemberAction
export function action(declaration: ActionDeclaration, steps: object): object {
  return { ...declaration, ...steps, isPublic: false }
}

/** An action that needs no signed-in user, and ignores a stale one in the envelope. */
export function publicAction<Schema extends z.ZodType, Data, Prepared = undefined>(
  declaration: ActionDeclaration<Schema, Data>,
  steps: Steps<Visit, z.output<Schema>, NoInfer<Data>, Prepared>,
): PublicAction
export function publicAction(declaration: ActionDeclaration, steps: object): object {
  return { ...declaration, ...steps, isPublic: true }
}

export function isAction(value: unknown): value is Action {
  return typeof value === 'object' && value !== null && 'isPublic' in value && 'run' in value
}

const isOneRight = (needed: Right | readonly Right[]): needed is Right => typeof needed[0] === 'string'

export function alternativesOf(needed: Right | readonly Right[]): readonly Right[] {
  return isOneRight(needed) ? [needed] : needed
}
