import { EventEmitter } from 'node:events'

/** An event whose default action a listener can prevent. */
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

/** Throws an error of the application's code asynchronously, so that it reaches the process but doesn't interrupt the caller. */
export const throwLater = (error: unknown): void => void setImmediate(() => throwNow(error))
function throwNow(error: unknown): never {
  throw error
}

/** An event emitter that calls all listeners even if one of them throws. */
export class Emitter extends EventEmitter {
  override emit(name: string | symbol, ...values: unknown[]): boolean {
    try {
      return super.emit(name, ...values)
    } catch (error) {
      throwLater(error)
      return true
    }
  }

  /** Emits a cancellable event and returns whether no listener prevented it. */
  allows(name: string, ...values: unknown[]): boolean {
    const event = cancellable({ sender: this })
    this.emit(name, event, ...values)
    return !event.defaultPrevented
  }
}
