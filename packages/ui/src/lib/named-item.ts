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
  // Between a name and the avatar or number beside it, `innerText` has a line break.
  const textOf = (item: HTMLElement) => item.innerText.toLowerCase().replaceAll('\n', ' ')
  const find = (isNamed: (text: string) => boolean) => items.find((item) => isNamed(textOf(item)))
  const findStart = (start: string) => find((text) => text.startsWith(start))
  // A letter alone leads to the next item that begins with it, also if it is repeated at once.
  if (new Set(typed).size === 1) {
    items.push(...items.splice(0, items.indexOf(document.activeElement as HTMLElement) + 1))
    ;(findStart(typed) ?? findStart(key.toLowerCase()))?.focus()
    return
  }
  // "no" finds "No" below "None", and "review" finds "In review".
  const item =
    find((text) => `${text} `.startsWith(`${typed} `)) ?? findStart(typed) ?? find((text) => text.includes(` ${typed}`))
  item?.focus()
}
