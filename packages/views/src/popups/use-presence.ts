import { useLayoutEffect, useRef, useState, type RefObject } from 'react'

export type Presence = 'entering' | 'present' | 'leaving'

/**
 * Keeps something that closed on the page until its leaving motion has ended. Draw it while `presence` is there and write that on the
 * element as `data-presence`: the styles say how it moves, and without motion it comes and goes at once.
 */
export function usePresence<Element extends HTMLElement>(
  isOpen: boolean,
): { ref: RefObject<Element | null>; presence: Presence | null } {
  const ref = useRef<Element>(null)
  const [presence, setPresence] = useState<Presence | null>(isOpen ? 'present' : null)
  if (isOpen && (presence === null || presence === 'leaving')) setPresence('entering')
  if (!isOpen && (presence === 'present' || presence === 'entering')) setPresence('leaving')

  useLayoutEffect(() => {
    if (presence !== 'entering' && presence !== 'leaving') return undefined
    let isCurrent = true
    // Asking for the motions makes the browser start those that the new styles cause.
    const motions = ref.current?.getAnimations().map(({ finished }) => finished) ?? []
    void Promise.allSettled(motions).then(() => {
      if (isCurrent) setPresence(presence === 'entering' ? 'present' : null)
    })
    return () => {
      isCurrent = false
    }
  }, [presence])
  return { ref, presence }
}
