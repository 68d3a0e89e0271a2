import { isInTextField, typesCharacter } from '@quorvel/core/lib/text-field.ts'
import type { KeyboardEvent } from 'react'

/** After a longer pause, the next letter begins a new name. */
const PAUSE_MS = 1000

let typed = ''
let typedAt = 0
let typedIn: Element | undefined

/**
 * Handles typing in a menu or list without a search field: focuses the item whose name is typed. Base UI's own search compares only the
 * start of each name, and jumps to another item when a letter doesn't match.
 */
export function focusNamedItem(event: KeyboardEvent & { preventBaseUIHandler?: () => void }): void {
  const { key, target, currentTarget: list, timeStamp } = event
  // Shift and AltGr are held to type the next letter, so they don't end the name.
  if (isInTextField(target) || key === 'Shift' || key === 'AltGraph') return
  if (list !== typedIn || timeStamp - typedAt > PAUSE_MS) typed = ''
  // A space chooses the focused item, except after a letter: it is then part of a name such as "In review", and `words-in-popups.ts`
  // prevents the choice.
  if (!typesCharacter(event) && !(key === ' ' && typed)) {
    // Enter, Backspace and the arrow keys end the name.
    typed = ''
    return
  }
  typed += key.toLowerCase()
  typedAt = timeStamp
  typedIn = list
  event.stopPropagation()
  event.preventBaseUIHandler?.()

  const items = [...list.querySelectorAll<HTMLElement>('[role^=menuitem], [role=option]:not(:disabled)')]
  // `innerText` has a line break between a name and an avatar or number beside it.
  const textOf = (item: HTMLElement) => item.innerText.toLowerCase().replaceAll('\n', ' ')
  const find = (isNamed: (text: string) => boolean) => items.find((item) => isNamed(textOf(item)))
  const findStart = (start: string) => find((text) => text.startsWith(start))
  // The same letter, typed once or repeatedly, goes to the next item that begins with it.
  if (new Set(typed).size === 1) {
    items.push(...items.splice(0, items.indexOf(document.activeElement as HTMLElement) + 1))
    ;(findStart(typed) ?? findStart(key.toLowerCase()))?.focus()
    return
  }
  // Prefer an item that begins with the whole word, so that "no" finds "No" and not "None". Then try the start of the name, and last the
  // start of a later word, so that "review" finds "In review".
  const item =
    find((text) => `${text} `.startsWith(`${typed} `)) ?? findStart(typed) ?? find((text) => text.includes(` ${typed}`))
  item?.focus()
}
