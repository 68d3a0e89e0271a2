import { EventEmitter } from 'node:events'

/** An event whose usual outcome a listener can prevent. */
export interface Cancellable {
  defaultPrevented: boolean
  preventDefault(): void
}
export function cancellable<Extra extends object>(extra?: Extra): Cancellable & Extra {
  const event = {
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true
    },
    ...extra,
  }
  return event as Cancellable & Extra
}

/** Lets an error of the application's own code reach the process, without breaking what called that code. */
export const throwLater = (error: unknown): void => void setImmediate(() => throwNow(error))
function throwNow(error: unknown): never {
  throw error
}

/** An emitter that goes on working when a listener fails. */
export class Emitter extends EventEmitter {
  override emit(name: string | symbol, ...values: unknown[]): boolean {
    try {
      return super.emit(name, ...values)
    } catch (error) {
      throwLater(error)
      return true
    }
  }

  /** Emits a cancellable event and says whether it may go on. */
  allows(name: string, ...values: unknown[]): boolean {
    const event = cancellable({ sender: this })
    this.emit(name, event, ...values)
    return !event.defaultPrevented
  }
}
