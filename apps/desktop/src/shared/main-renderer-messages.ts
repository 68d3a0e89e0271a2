import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { mainRendererMessageChannels, type QueuedPushes } from './channels.ts'

export type QueuedKind = keyof QueuedPushes

export interface MainRendererChannelState {
  channel: QueuedKind
  ready: boolean
}

export function parseMainRendererChannelState(value: unknown): MainRendererChannelState | undefined {
  const { channel: reported, ready } = recordOf(value)
  const channel = mainRendererMessageChannels.find((kind) => kind === reported)
  return channel && typeof ready === 'boolean' ? { channel, ready } : undefined
}

interface QueueDependencies<Window> {
  send<Kind extends QueuedKind>(window: Window, kind: Kind, payload: QueuedPushes[Kind]): void
  isLive(window: Window): boolean
}

interface WaitingMessage<Window> {
  target: Window | undefined
  sendTo(window: Window): void
}

/**
 * Queues messages until the page listens for their kind. A loaded page doesn't listen yet: its components mount
 * later, some only after sign-in.
 */
export class MainRendererMessageQueue<Window extends object> {
  readonly #dependencies: QueueDependencies<Window>
  readonly #readyChannels = new Map<Window, Set<QueuedKind>>()
  /** The kinds that a page listened for when a navigation started. They are restored if the page stays. */
  readonly #leaving = new Map<Window, Set<QueuedKind>>()
  readonly #pending = new Map<QueuedKind, WaitingMessage<Window>[]>()

  constructor(dependencies: QueueDependencies<Window>) {
    this.#dependencies = dependencies
  }

  enqueue<Kind extends QueuedKind>(target: Window | undefined, kind: Kind, payload: QueuedPushes[Kind]): void {
    this.#put(kind, { target, sendTo: (window) => this.#dependencies.send(window, kind, payload) })
  }

  setReady(window: Window, kind: QueuedKind, ready: boolean): void {
    const channels = this.#leaving.get(window) ?? this.#readyChannels.get(window) ?? new Set()
    if (!ready) {
      channels.delete(kind)
      return
    }
    channels.add(kind)
    if (this.#leaving.has(window)) return
    this.#readyChannels.set(window, channels)
    const mine = this.#take(kind, ({ target }) => !target || target === window || !this.#dependencies.isLive(target))
    for (const message of mine) message.sendTo(window)
  }

  /** A navigation has started. The current page may still stay (a download, a blocked URL), so messages are queued. */
  pageLeaves(window: Window): void {
    this.#leaving.set(window, this.#leaving.get(window) ?? this.#readyChannels.get(window) ?? new Set())
    this.#readyChannels.delete(window)
  }

  pageStays(window: Window): void {
    const channels = this.#leaving.get(window)
    this.#leaving.delete(window)
    for (const kind of channels ?? []) this.setReady(window, kind, true)
  }

  /** The page was replaced or its process has ended. Messages are queued until the next page listens. */
  pageGone(window: Window): void {
    this.#leaving.delete(window)
    this.#readyChannels.delete(window)
  }

  /** The window has closed. Its messages go to `successor` or, without one, to the next window that listens. */
  release(window: Window, successor: Window | undefined): void {
    this.pageGone(window)
    if (!successor) return
    for (const kind of mainRendererMessageChannels)
      for (const message of this.#take(kind, ({ target }) => target === window))
        this.#put(kind, { ...message, target: successor })
  }

  clear(kind: QueuedKind): void {
    this.#pending.delete(kind)
  }

  #put(kind: QueuedKind, message: WaitingMessage<Window>): void {
    const { target } = message
    if (target && this.#readyChannels.get(target)?.has(kind)) message.sendTo(target)
    else this.#pending.set(kind, [...(this.#pending.get(kind) ?? []), message])
  }

  #take(kind: QueuedKind, isWanted: (message: WaitingMessage<Window>) => boolean): WaitingMessage<Window>[] {
    const waiting = this.#pending.get(kind) ?? []
    this.#pending.set(
      kind,
      waiting.filter((message) => !isWanted(message)),
    )
    return waiting.filter(isWanted)
  }
}
