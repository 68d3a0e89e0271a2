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

/** An emitter whose listeners cannot break each other or the shell: what they throw reaches the process as an uncaught error. */
export class Emitter extends EventEmitter {
  /** Emits a cancellable event and says whether it may go on. */
  allows(name: string, ...values: unknown[]): boolean {
    const event = cancellable({ sender: this })
    this.emit(name, event, ...values)
    return !event.defaultPrevented
  }
}
