import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useEffect } from 'react'
import { issueViews } from './issue-views.ts'

/** Loads the view that is shown beside its issues, not after them, and the others once the page has nothing else to do. */
export function useLoadedViews(current: IssueViewMode, modes: readonly IssueViewMode[]): void {
  useEffect(() => void issueViews[current]?.load().catch(() => {}), [current]) // drawing it will say so
  useEffect(() => {
    const idle = requestIdleCallback(
      () => {
        for (const mode of modes) issueViews[mode]?.load().catch(() => {})
      },
      { timeout: 5000 },
    )
    return () => cancelIdleCallback(idle)
  }, [modes])
}
