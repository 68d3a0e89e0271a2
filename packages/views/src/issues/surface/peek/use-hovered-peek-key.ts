import { useEffect, useMemo, useRef, type PointerEvent } from 'react'
import type { IssuePeekActions } from '../../peek/peek-contexts.ts'
import { issueIdAt } from '../../peek/peek-marks.ts'
import { isControlTarget, isPlainPageKey } from './page-keys.ts'

/** Space peeks the issue under the pointer, when nothing else has a use for it. Takes the handlers for the element around the issues. */
export function useHoveredPeekKey({ toggle }: IssuePeekActions) {
  const hoveredId = useRef<string | null>(null)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== ' ' || hoveredId.current === null || !isPlainPageKey(event)) return
      if (isControlTarget(event.target)) return
      event.preventDefault()
      toggle(hoveredId.current)
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [toggle])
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
