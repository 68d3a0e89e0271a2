import { isInTextField, TEXT_FIELD } from '@quorvel/core/lib/text-field.ts'
import { useEffect, useRef, type RefObject } from 'react'
import { focusOrigin, portalOf, textInUse } from './focus-origin.ts'
import { lastInput } from './last-input.ts'

type Field = HTMLInputElement | HTMLTextAreaElement
const isField = (text: HTMLElement): text is Field => 'value' in text
const textsIn = (draft: HTMLElement) => [...draft.querySelectorAll<HTMLElement>(TEXT_FIELD)]

/**
 * For each draft that somebody was writing when another page replaced it: which of its texts, and the caret in a plain field. Editors go on
 * at their end.
 */
const interrupted = new Map<string, { index: number; caret: number | null }>()

/** Whether a shortcut of the page has opened this one, such as J or the down arrow. */
function isOpenedByShortcut(): boolean {
  const input = lastInput()
  if (!(input instanceof KeyboardEvent) || isInTextField(input.target)) return false
  return !(input.ctrlKey || input.metaKey || input.altKey || input.key === 'Enter')
}

/** Call it before another page replaces the shown one. */
export function rememberInterruptedDraft(): void {
  let text = focusOrigin(textInUse()?.element ?? null)
  // The palette, which opens the next page, has taken the focus from the text.
  while (text && portalOf(text.element)) text = text.before
  const draft = text?.element.closest<HTMLElement>('[data-draft]')
  if (!text || !draft) return
  const { element } = text
  const caret = isField(element) ? element.selectionStart : null
  interrupted.set(draft.dataset['draft']!, { index: textsIn(draft).indexOf(element), caret })
}

/**
 * Returns the props of the element around a draft. If somebody was writing it when its page was left, they go on there when the page opens
 * again, unless a shortcut such as J has opened it: the next J must not be typed into the text.
 */
export function useInterruptedDraft(key: string): { ref: RefObject<HTMLDivElement | null>; 'data-draft': string } {
  const draft = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const place = interrupted.get(key)
    interrupted.delete(key)
    const text = place && draft.current && textsIn(draft.current)[place.index]
    // The text can have been sent meanwhile.
    if (!text || isOpenedByShortcut() || !(isField(text) ? text.value : text.textContent)) return
    text.focus({ preventScroll: true })
    const selection = getSelection()
    if (!isField(text)) {
      selection?.selectAllChildren(text)
      selection?.collapseToEnd()
    } else if (place.caret !== null) text.setSelectionRange(place.caret, place.caret)
  }, [key])
  return { ref: draft, 'data-draft': key }
}
