import { useEffect, useState, type FocusEvent } from 'react'

/** Marks the tools of a collapsed composer. Focusing them doesn't expand it, which would unmount the button that awaits the chosen file. */
export const IDLE_TOOLS = 'data-composer-idle-tools'

export function useComposerFocus() {
  const [focused, setFocused] = useState(false)
  return {
    focused,
    onFocus: ({ target }: FocusEvent) => {
      if (!target.closest(`[${IDLE_TOOLS}]`)) setFocused(true)
    },
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
      // When the whole window loses the focus, for example to a file chooser, the active element stays.
      if (!currentTarget.contains(relatedTarget) && !currentTarget.contains(document.activeElement)) setFocused(false)
    },
  }
}

const COLLAPSE_AFTER_MS = 200

/** Collapsing moves the content below, so it is delayed until the click that took the focus has ended. */
export function useComposerExpanded(wanted: boolean): boolean {
  const [isExpanded, setExpanded] = useState(wanted)
  if (wanted && !isExpanded) setExpanded(true)
  useEffect(() => {
    if (wanted || !isExpanded) return undefined
    const timer = setTimeout(() => setExpanded(false), COLLAPSE_AFTER_MS)
    return () => clearTimeout(timer)
  }, [wanted, isExpanded])
  return wanted || isExpanded
}
