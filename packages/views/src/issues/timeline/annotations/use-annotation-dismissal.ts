import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { useEffect, useEffectEvent } from 'react'
import { isUnusedEscape } from '../../../editor/is-unused-escape.ts'
import { ANNOTATION_OVERLAY } from './comment-selection-bubble.tsx'

interface DismissalOptions {
  /** The text of the selected passage. Undefined: there is nothing to dismiss. */
  source: HTMLElement | undefined
  /** The key of the draft, which all bubbles and menus of the note carry. */
  owner: string
  onDismiss: (reason: 'pointer' | 'focus' | 'escape') => void
}

/** Ends a selection, or the note on it, once the person turns to something else. */
export function useAnnotationDismissal({ source, owner, onDismiss }: DismissalOptions): void {
  const dismiss = useEffectEvent(onDismiss)
  useEffect(() => {
    if (!source) return undefined
    const owned = `[${OVERLAY_OWNER}="${CSS.escape(owner)}"]`
    const bubble = `[${ANNOTATION_OVERLAY}="${CSS.escape(owner)}"]`
    const isIn = (target: EventTarget | null, selector: string) =>
      target instanceof Element && target.closest(selector) !== null
    const isAround = (target: EventTarget | null) =>
      isIn(target, owned) || (target instanceof Node && source.contains(target))

    const onPointerDown = ({ target }: PointerEvent) => {
      // An open menu of the note covers the page: the press only closes that menu.
      const hasMenu = document.querySelector(`${owned}:not(${bubble})`) !== null
      if (!isIn(target, owned) && !hasMenu) dismiss('pointer')
    }
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isUnusedEscape(event)) return
      if (isIn(event.target, owned) && !isIn(event.target, bubble)) return
      event.preventDefault()
      dismiss('escape')
    }
    const onFocusIn = ({ target, relatedTarget }: FocusEvent) => {
      // A focus that a script sets while the page loads is no sign that the person has moved on.
      if (!isAround(relatedTarget) || isAround(target)) return
      // Menus hand the focus on in a second step.
      queueMicrotask(() => {
        if (!isAround(document.activeElement)) dismiss('focus')
      })
    }
    document.addEventListener('pointerdown', onPointerDown, true)
    document.addEventListener('keydown', onKeyDown)
    document.addEventListener('focusin', onFocusIn)
    return () => {
      document.removeEventListener('pointerdown', onPointerDown, true)
      document.removeEventListener('keydown', onKeyDown)
      document.removeEventListener('focusin', onFocusIn)
    }
  }, [source, owner])
}
