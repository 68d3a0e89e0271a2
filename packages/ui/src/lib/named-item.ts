import { isInTextField, typesCharacter } from '@quorvel/core/lib/text-field.ts'
import type { KeyboardEvent } from 'react'

/** A longer pause ends a name. */
const PAUSE_MS = 1000

let typed = ''
let typedAt = 0
let typedIn: Element | undefined

/**
 * Focuses the item that somebody names by typing, in a menu or list without a search field. Base UI would only look at the first word of
 * each item, and go on to another item with each letter that doesn't fit.
 */
export function focusNamedItem(event: KeyboardEvent & { preventBaseUIHandler?: () => void }): void {
  const { key, target, currentTarget: list, timeStamp } = event
  // Shift and AltGr are part of the next letter.
  if (isInTextField(target) || key === 'Shift' || key === 'AltGraph') return
  if (list !== typedIn || timeStamp - typedAt > PAUSE_MS) typed = ''
  // A space alone chooses the focused item. After letters, it belongs to a name such as "In review", and `words-in-popups.ts` keeps it
  // from choosing the item.
  if (!typesCharacter(event) && !(key === ' ' && typed)) {
    // After Enter, Backspace or an arrow key, the next letters begin another name.
    typed = ''
    return
  }
  typed += key.toLowerCase()
  typedAt = timeStamp
  typedIn = list
  event.stopPropagation()
  event.preventBaseUIHandler?.()

  const items = [...list.querySelectorAll<HTMLElement>('[role^=menuitem], [role=option]:not(:disabled)')]
  // A single letter leads to the next item that begins with it, also if it is repeated at once.
  const isOneLetter = new Set(typed).size === 1
  if (isOneLetter) items.push(...items.splice(0, items.indexOf(document.activeElement as HTMLElement) + 1))
  const find = (isNamed: (text: string) => boolean) => items.find((item) => isNamed(item.textContent.toLowerCase()))
  const item =
    // "no" finds "No" below "None".
    find((text) => text === typed) ??
    find((text) => text.startsWith(typed)) ??
    find((text) => text.includes(` ${typed}`)) ??
    (isOneLetter ? find((text) => text.startsWith(key.toLowerCase())) : undefined)
  item?.focus()
}
