import type { NotificationConstructorOptions } from 'electron'
import { Emitter } from './events.ts'
import { records } from './records.ts'
import { settings } from './settings.ts'

const shown = new Map<number, Notification>()
let lastId = 0

/** Notifications are only recorded. Tests click them through `doors`. */
export class Notification extends Emitter {
  readonly #record: (typeof records.notifications)[number]

  constructor(options: NotificationConstructorOptions = {}) {
    super()
    this.#record = { id: ++lastId, options: { ...options }, shown: false }
  }
  get title(): string {
    return this.#record.options.title ?? ''
  }
  get body(): string {
    return this.#record.options.body ?? ''
  }
  show(): void {
    if (settings.refusesNotifications) {
      queueMicrotask(() => this.emit('failed', {}, 'The system refused it'))
      return
    }
    if (!records.notifications.includes(this.#record)) records.notifications.push(this.#record)
    this.#record.shown = true
    shown.set(this.#record.id, this)
    queueMicrotask(() => this.emit('show', {}))
  }
  close(): void {
    if (!shown.delete(this.#record.id)) return
    this.#record.shown = false
    this.emit('close', {})
  }

  static isSupported = (): boolean => true
}

/** Simulates a user's action on a notification. */
export function touchNotification(id: number, event: 'click' | 'close'): void {
  const notification = shown.get(id)
  if (!notification) throw new Error(`No notification ${id} is shown`)
  if (event === 'close') notification.close()
  else notification.emit(event, {})
}
