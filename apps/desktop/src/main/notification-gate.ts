/*
 * Validates a page's request for a notification and decides whether its item should still be
 * shown. The parser turns an unknown value into a payload for a chat or an issue, or into
 * undefined. The gate works on the item id alone and changes its memory with each new id.
 */
import type { NativeNotificationPayload } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'

/**
 * Every open window requests the same notification. This lets one through, or none while a window of the
 * application has focus.
 */
export class NotificationGate {
  readonly #maxRememberedItems: number
  /** Insertion order serves to drop the oldest id. */
  readonly #seenItemIds = new Set<string>()

  constructor(maxRememberedItems = 1000) {
    this.#maxRememberedItems = maxRememberedItems
  }

  shouldShow(itemId: string, anyWindowFocused: boolean): boolean {
    const id = itemId.trim()
    if (!id || this.#seenItemIds.has(id)) return false
    // Stored before the focus decides, so an item that arrives while a window has focus isn't
    // shown when another window requests it later.
    this.#seenItemIds.add(id)
    if (this.#seenItemIds.size > this.#maxRememberedItems) {
      const [first] = this.#seenItemIds
      if (first !== undefined) this.#seenItemIds.delete(first)
    }
    return !anyWindowFocused
  }
}

export function parseNativeNotificationPayload(value: unknown): NativeNotificationPayload | undefined {
  const { slug, itemId, title, body, chatSessionId, issueKey } = recordOf(value)
  if (!isText(slug, 256) || !isFilled(itemId, 256) || !isFilled(title, 512) || !isText(body, 2000)) return undefined
  const notice = { slug, itemId, title, body }
  // A chat id that is present decides alone: if it is blank or too long, a valid issueKey doesn't
  // save the request.
  if (chatSessionId !== undefined) return isFilled(chatSessionId, 256) ? { ...notice, chatSessionId } : undefined
  return isFilled(issueKey, 256) ? { ...notice, issueKey } : undefined
}

const isText = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length <= longest
/**
 * The limit also counts surrounding spaces, since the length is taken before trimming.
 */
const isFilled = (value: unknown, longest: number): value is string => isText(value, longest) && value.trim() !== ''
