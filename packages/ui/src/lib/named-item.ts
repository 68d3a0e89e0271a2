import type { KeyboardEvent } from 'react'

/** A longer pause ends a name. */
const PAUSE_MS = 1000

let typed = ''
let typedAt = 0

/**
 * Returns what somebody has typed up to this key to find an item of a list without a search field. That is empty for a key that types
 * nothing.
 */
export function typedName({ key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent): string {
  // After Enter, Backspace or an arrow key, the next letters begin another name.
  if (key.length > 1 && key !== 'Shift') typed = ''
  if (key.length !== 1 || ctrlKey || metaKey || altKey) return ''
  const before = timeStamp - typedAt < PAUSE_MS ? typed : ''
  // A space alone chooses the focused item. After other letters, it belongs to a name such as "In review", and `words-in-popups.ts`
  // keeps it from choosing the item.
  typed = key === ' ' && !before ? '' : before + key.toLowerCase()
  typedAt = timeStamp
  return typed
}

/** The item with this text, so that "no" finds "No" below "None". Or else the first one that begins with it, or has it in a later word. */
export function itemNamed(items: HTMLElement[], name: string): HTMLElement | undefined {
  const find = (isNamed: (text: string) => boolean) => items.find((item) => isNamed(item.textContent.toLowerCase()))
  return (
    find((text) => text === name) ?? find((text) => text.startsWith(name)) ?? find((text) => text.includes(` ${name}`))
  )
}

/**
 * Handles letters in the menus and selects of Base UI, which would only look at the first word of each item, and go on to another item
 * with each letter that doesn't fit.
 */
export function focusNamedItem(event: KeyboardEvent): void {
  const name = typedName(event)
  // Base UI handles the first letter. If it is repeated, it leads to the next item that begins with it.
  if (new Set(name).size < 2) return
  event.stopPropagation()
  itemNamed([...event.currentTarget.querySelectorAll<HTMLElement>('[role^=menuitem], [role=option]')], name)?.focus()
}
