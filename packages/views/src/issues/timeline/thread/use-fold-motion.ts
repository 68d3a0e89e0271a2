import { useLayoutEffect, useRef } from 'react'
import { FAST_MS, revealElement } from '../runs/motion/reveal-element.ts'

const REPLY = '[data-qv=comment-reply]'

/** Fades in what the reader has just unfolded. Threads that open for another reason are not animated. */
export function useFoldMotion(isCollapsed: boolean, hasFold: boolean) {
  const thread = useRef<HTMLDivElement>(null)
  const toggled = useRef<'thread' | 'replies'>(undefined)
  useLayoutEffect(() => {
    const what = toggled.current
    toggled.current = undefined
    const element = thread.current
    const revealed =
      !element || isCollapsed || !what || (what === 'replies' && hasFold)
        ? []
        : what === 'thread'
          ? [element]
          : [...element.querySelectorAll(REPLY)]
    const animations = revealed.map((one) => revealElement(one, FAST_MS, -3))
    return () => animations.forEach((animation) => animation?.cancel())
  }, [isCollapsed, hasFold])
  return {
    /** Goes on the element that a collapsed thread hides. */
    contentRef: thread,
    /** Call it before the reader's toggle changes the state. */
    onToggle: (what: 'thread' | 'replies') => (toggled.current = what),
  }
}
