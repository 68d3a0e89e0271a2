import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { useEffect, useEffectEvent } from 'react'
import { isUnusedEscape } from '../../../editor/is-unused-escape.ts'
import { ANNOTATION_OVERLAY } from './comment-selection-bubble.tsx'

export type DismissalReason = 'pointer' | 'focus' | 'typing' | 'escape'

interface DismissalOptions {
  /** The element with the selected passage. Undefined if nothing is selected. */
  source: HTMLElement | undefined
  /** The draft key, by which bubbles and menus of the annotation are recognised. */
  owner: string
  onDismiss: (reason: DismissalReason) => void
}

/** Dismisses a selection or an open annotation on Escape, and on a press, focus or typing outside of it. */
export function useAnnotationDismissal({ source, owner, onDismiss }: DismissalOptions): void {
  const dismiss = useEffectEvent(onDismiss)
  useEffect(() => {
    if (!source) return undefined
    const owned = `[${OVERLAY_OWNER}="${CSS.escape(owner)}"]`
    const bubble = `[${ANNOTATION_OVERLAY}="${CSS.escape(owner)}"]`
    const isIn = (target: EventTarget | null, selector: string) =>
      target instanceof Element && target.closest(selector) !== null
    /** Whether the target is in a dialog in front of the page, such as the palette. Using that doesn't close the note. */
    const isInFront = (target: EventTarget | null) =>
      target instanceof Element && target.closest('[role=dialog]')?.contains(source) === false
    const isAround = (target: EventTarget | null) =>
      isIn(target, owned) || isInFront(target) || (target instanceof Node && source.contains(target))

    const onPointerDown = ({ target }: PointerEvent) => {
      // While a menu of the annotation is open, a press outside only closes the menu.
      const hasMenu = document.querySelector(`${owned}:not(${bubble})`) !== null
      if (!isIn(target, owned) && !isInFront(target) && !hasMenu) dismiss('pointer')
    }
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isUnusedEscape(event)) return
      if (isIn(event.target, owned) && !isIn(event.target, bubble)) return
      event.preventDefault()
      dismiss('escape')
    }
    const onFocusIn = ({ target, relatedTarget }: FocusEvent) => {
      // Only counts when the focus leaves the annotation. Scripts may move it elsewhere while the page loads.
      if (!isAround(relatedTarget) || isAround(target)) return
      // The focus leaves the list of notes because a note was opened from it. That note gets the focus next.
      if (isIn(relatedTarget, '[data-closed]')) return
      // Deferred, because a closing menu moves the focus in two steps and may still return it to the annotation.
      queueMicrotask(() => {
        if (!isAround(document.activeElement)) dismiss('focus')
      })
    }
    const onBeforeInput = ({ target }: InputEvent) => {
      if (!isAround(target)) dismiss('typing')
    }
    document.addEventListener('pointerdown', onPointerDown, true)
    document.addEventListener('keydown', onKeyDown)
    document.addEventListener('focusin', onFocusIn)
    document.addEventListener('beforeinput', onBeforeInput)
    return () => {
      document.removeEventListener('pointerdown', onPointerDown, true)
      document.removeEventListener('keydown', onKeyDown)
      document.removeEventListener('focusin', onFocusIn)
      document.removeEventListener('beforeinput', onBeforeInput)
    }
  }, [source, owner])
}
