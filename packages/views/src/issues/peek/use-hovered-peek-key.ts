import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { useMemo, useRef, type PointerEvent } from 'react'
import type { IssuePeekActions } from './peek-contexts.ts'
import { issueIdAt } from './peek-marks.ts'
import { isControlTarget, isPlainPageKey } from './page-keys.ts'

/**
 * Makes Space open the side peek for the hovered issue, unless the focused element uses the key. Returns handlers for
 * the element around the issues.
 */
export function useHoveredPeekKey({ toggle }: IssuePeekActions) {
  const hoveredId = useRef<string | null>(null)
  useKeyDown((event) => {
    if (event.key !== ' ' || hoveredId.current === null || !isPlainPageKey(event)) return
    if (isControlTarget(event.target)) return
    event.preventDefault()
    toggle(hoveredId.current)
  })
  return useMemo(
    () => ({
      onPointerOver: ({ target }: PointerEvent) => {
        hoveredId.current = issueIdAt(target)
      },
      onPointerLeave: () => {
        hoveredId.current = null
      },
    }),
    [],
  )
}
