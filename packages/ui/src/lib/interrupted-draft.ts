import { useEffect, useEffectEvent } from 'react'
import { focusOrigin, portalOf, textInUse } from './focus-origin.ts'
import { wasLastInputShortcut } from './last-input.ts'

/** The keys of the drafts that somebody was writing when another page replaced theirs. */
const interrupted = new Set<string>()

/** Call it before another page replaces the shown one. */
export function rememberInterruptedDraft(): void {
  let text = focusOrigin(textInUse()?.element ?? null)
  // The palette, which opens the next page, has taken the focus from the text.
  while (text && portalOf(text.element)) text = text.before
  const draft = text?.element.closest<HTMLElement>('[data-draft]')?.dataset['draft']
  if (draft) interrupted.add(draft)
}

/**
 * Focuses a draft that was interrupted like this when its page is opened again, unless a shortcut such as J has opened it: the next J
 * must not be typed into the text. An element around the text has the key as `data-draft`.
 */
export function useInterruptedDraft(key: string, hasText: boolean, focus: () => void): void {
  const goOn = useEffectEvent(() => hasText && !wasLastInputShortcut() && focus())
  useEffect(() => {
    if (interrupted.delete(key)) goOn()
  }, [key])
}
