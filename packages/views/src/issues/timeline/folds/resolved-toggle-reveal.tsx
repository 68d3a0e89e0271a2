import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { FAST_MS, revealElement } from '../runs/motion/reveal-element.ts'

/** Threads that the reader has just folded or unfolded, until their row has been rendered. */
const toggledRoots = new Set<string>()

/** Folds a resolved thread, or opens it. */
export function toggleResolvedThread(issueId: string, rootId: string): void {
  toggledRoots.add(rootId)
  useResolvedExpandStore.getState().toggle(issueId, rootId)
}

interface ResolvedToggleRevealProps {
  /** The comment that heads the thread. */
  id: string
  children: ReactNode
}

/** Fades a row in that mounts because the reader has toggled its fold, and not when it scrolls into view. */
export function ResolvedToggleReveal({ id, children }: ResolvedToggleRevealProps) {
  const row = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (!toggledRoots.delete(id)) return undefined
    const animation = revealElement(row.current, FAST_MS, -3)
    return () => animation?.cancel()
  }, [id])
  return <div ref={row}>{children}</div>
}
