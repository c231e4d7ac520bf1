/** A request that the rules turn down. Throwing it undoes the transaction, and the user reads its message. */
export class Refusal extends Error {
  constructor(
    message: string,
    /** Further fields of the "false" reply. */
    readonly data: object = {},
  ) {
    super(message)
  }
}

export function refuse(message: string, data?: object): never {
  throw new Refusal(message, data)
}
