import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { FAST_MS, revealElement } from '../runs/motion/reveal-element.ts'

/** Threads that the reader has just toggled, until their row has rendered. */
const toggledRoots = new Set<string>()

export function toggleResolvedThread(issueId: string, rootId: string): void {
  toggledRoots.add(rootId)
  useResolvedExpandStore.getState().toggle(issueId, rootId)
}

interface ResolvedToggleRevealProps {
  /** The id of the thread's root. */
  id: string
  children: ReactNode
}

/** Fades a row in after the reader has toggled its fold, but not when it mounts by scrolling. */
export function ResolvedToggleReveal({ id, children }: ResolvedToggleRevealProps) {
  const row = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (!toggledRoots.delete(id)) return undefined
    const animation = revealElement(row.current, FAST_MS, -3)
    return () => animation?.cancel()
  }, [id])
  return <div ref={row}>{children}</div>
}
