/*
 * Passes messages from pages to the application's code in the main process. Plain sends go to the
 * listeners of a channel, invokes go to its one registered handler, and blocking requests go to
 * the listeners but wait for a return value. Handlers live in a map of their own, apart from the
 * emitter's listeners, so one channel name can have both. Each message gets a fresh event that
 * identifies the page and can reply to it.
 */
import { EventEmitter } from 'node:events'
import { Emitter, throwLater } from './events.ts'
import type { Asked, Told } from './messages.ts'
import type { WebContents } from './web-contents.ts'

type Handler = (event: never, ...values: never[]) => unknown

class IpcMain extends Emitter {
  readonly #handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.#handlers.set(channel, handler)
  }
  handleOnce(channel: string, handler: Handler): void {
    this.handle(channel, (event, ...values) => {
      // Removed before the call, so a second invoke finds no handler even while the first is still
      // running.
      this.removeHandler(channel)
      return handler(event, ...values)
    })
  }
  removeHandler(channel: string): void {
    this.#handlers.delete(channel)
  }

  /** Handles an invoke. Returns the value or the error's message. */
  async answer(page: WebContents, message: Told): Promise<{ value: unknown } | { error: string }> {
    const { channel, values } = message
    const handler = this.#handlers.get(channel)
    try {
      if (!handler) throw new Error(`No handler registered for '${channel}'`)
      // The await has to stay inside the try block, so that a rejected promise becomes an error
      // response just like a thrown error or a missing handler.
      return { value: await handler(eventOf(page) as never, ...(values as never[])) }
    } catch (error) {
      console.error(`Error occurred in handler for '${channel}':`, error)
      return { error: `Error invoking remote method '${channel}': ${String(error)}` }
    }
  }

  hear(page: WebContents, { channel, values }: Told): void {
    this.emit(channel, eventOf(page), ...values)
  }

  /** Resolves when a listener sets the event's `returnValue`, which may happen later. */
  answerAtOnce(page: WebContents, { channel, values }: Asked): Promise<unknown> {
    return new Promise((resolve) => {
      const event = eventOf(page)
      Object.defineProperty(event, 'returnValue', { set: resolve, get: () => undefined })
      try {
        // Calls Node's emit directly, because the one in Emitter swallows errors and returns true,
        // which would leave the page blocked. Node's returns false if the channel has no
        // listeners, and the page then gets undefined.
        if (!EventEmitter.prototype.emit.call(this, channel, event, ...values)) resolve(undefined)
      } catch (error) {
        // A listener threw an error. Respond anyway, because the page is blocked.
        resolve(undefined)
        throwLater(error)
      }
    })
  }
}

const eventOf = (page: WebContents) => ({
  type: 'frame',
  sender: page,
  senderFrame: page.mainFrame,
  frameId: page.mainFrame.routingId,
  processId: page.mainFrame.processId,
  ports: [],
  reply: (channel: string, ...values: unknown[]) => page.send(channel, ...values),
})

export const ipcMain = new IpcMain()
