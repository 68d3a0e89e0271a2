import { isInTextField, typesCharacter } from '@quorvel/core/lib/text-field.ts'
import { portalOf } from './focus-origin.ts'

/** When a character was typed on a button or item of a popup, as an event's `timeStamp`, unless another key followed. */
let typedAt = -Infinity

/**
 * People also type words into popups without a text field, such as "In review" into a menu or "15 apr" into a calendar. A
 * space between the words must not choose the focused item or day. In a calendar, where words find nothing, the Enter
 * after them must not choose the day either.
 */
function ignoreInWords(event: KeyboardEvent): void {
  const { key, target, timeStamp } = event
  if (!(target instanceof Element) || isInTextField(target) || !portalOf(target)) return
  const chooses = key === ' ' || (key === 'Enter' && target.closest('[data-slot=calendar]'))
  const isInWords = chooses && timeStamp - typedAt < 1000
  if (isInWords) event.preventDefault()
  typedAt = isInWords || typesCharacter(event) ? timeStamp : -Infinity
}

if (typeof window !== 'undefined') window.addEventListener('keydown', ignoreInWords, true)
