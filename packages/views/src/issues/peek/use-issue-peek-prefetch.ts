/*
 * Loads the pages of the issues before and after the open one ahead of time. The effect depends on
 * the two neighbour ids, not on the position object, so a new object with the same ids does not
 * start it again.
 */
import { warmAtIdle } from '@quorvel/core/lib/warm-at-idle.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { IssuePeekPosition } from './issue-columns.ts'
import { prefetchIssuePage } from '../detail/prefetch-issue-page.ts'

const AT_LATEST_MS = 150

/** Prefetches the neighbours of the open issue when the browser is idle, so that they open immediately. */
export function useIssuePeekPrefetch(issueId: string, position: IssuePeekPosition | null): void {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const isGuest = useIsGuest(ws)
  const nextId = position?.nextId
  const prevId = position?.prevId
  useEffect(() => {
    // The set keeps an id once if both sides name it; the filter drops missing ids and the open
    // issue itself.
    const targets = new Set([nextId, prevId].filter((id) => typeof id === 'string' && id !== issueId)) as Set<string>
    if (!ws || targets.size === 0) return undefined
    const read = (id: string) => prefetchIssuePage(cache, ws, id, undefined, { runs: !isGuest })
    // React calls the returned value as the cleanup before the next run and on unmount.
    return warmAtIdle([...targets], read, { timeout: AT_LATEST_MS, delay: AT_LATEST_MS })
  }, [cache, ws, isGuest, issueId, nextId, prevId])
}
