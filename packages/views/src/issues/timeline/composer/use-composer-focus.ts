import { useEffect, useState, type FocusEvent } from 'react'

/** Marks the tools of a composer at rest. Using them doesn't open it: the button that waits for the chosen file would be gone. */
export const IDLE_TOOLS = 'data-composer-idle-tools'

export function useComposerFocus() {
  const [focused, setFocused] = useState(false)
  return {
    focused,
    onFocus: ({ target }: FocusEvent) => {
      if (!target.closest(`[${IDLE_TOOLS}]`)) setFocused(true)
    },
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
      // A window that loses the focus, as it does to a file chooser, keeps its active element.
      if (!currentTarget.contains(relatedTarget) && !currentTarget.contains(document.activeElement)) setFocused(false)
    },
  }
}

const COLLAPSE_AFTER_MS = 200

/** Collapsing moves everything below, so it waits until the press that took the focus away has become a click. */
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
