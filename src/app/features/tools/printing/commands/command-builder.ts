import { toGbk } from './gbk'

type Refusal = (answer: { flag: false; msg: string }) => void

/** A list of bytes for a printer, which grows by one command at each call. */
export abstract class CommandBuilder {
  protected readonly commands: number[] = []

  getCommand = () => this.commands
  setUserCommand = this.command((value: number) => [value])
  addCommand = this.command(toGbk)

  /** Makes a method that appends the bytes for its arguments. */
  protected command<Arguments extends unknown[]>(bytesOf: (...given: Arguments) => Iterable<number>) {
    return (...given: Arguments): void => {
      for (const byte of bytesOf(...given)) this.commands.push(byte)
    }
  }

  /** Makes a method that appends nothing, and says why to its last argument. */
  protected unsupported(msg: string) {
    return (...given: [...unknown[], Refusal]): void => {
      const answer = given.at(-1)
      if (typeof answer === 'function') answer({ flag: false, msg })
    }
  }
}
