import { useLayoutEffect, useRef } from 'react'
import { FAST_MS, revealElement } from '../runs/motion/reveal-element.ts'

/** On each reply of a thread. */
const REPLY = '[data-qv=comment-reply]'

/** Fades in what the reader has just unfolded. A thread that opens for another reason doesn't move. */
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
    /** For the part that a collapsed thread hides. */
    contentRef: thread,
    /** Call it before the reader's own toggle. */
    onToggle: (what: 'thread' | 'replies') => (toggled.current = what),
  }
}
