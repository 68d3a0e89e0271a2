import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useId, useMemo, useState } from 'react'
import type { MinimapPlace } from '../timeline/minimap/timeline-minimap.tsx'

/** Returns the minimap's container, and its entries for the content above the timeline. */
export function useMinimapPlace({ id, title }: Pick<Issue, 'id' | 'title'>) {
  const [element, setElement] = useState<HTMLElement | null>(null)
  // React calls this with null when the tab is hidden. The element must not be cleared then: the find bar is rendered inside
  // it, and would lose its text.
  const attach = useCallback((next: HTMLElement | null) => setElement((last) => next ?? last), [])
  const descriptionId = useId()
  const subIssuesId = useId()
  // Disabled, because the section with the sub-issues fetches them.
  const { data: children } = useQuery({ ...childIssuesOptions(useWorkspaceId(), id), enabled: false })
  const place = useMemo((): MinimapPlace => {
    const jumpTo = (targetId: string, block: ScrollLogicalPosition) => () =>
      document
        .getElementById(targetId)
        ?.scrollIntoView({ block, behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
    return {
      element,
      // Centred, so that the title above is visible as well.
      description: { targetId: descriptionId, title, onJump: jumpTo(descriptionId, 'center') },
      subIssues: children?.length
        ? {
            targetId: subIssuesId,
            onJump: jumpTo(subIssuesId, 'start'),
            done: children.filter((child) => issueStatusCategory(child) === 'done').length,
            total: children.length,
          }
        : undefined,
    }
  }, [element, title, descriptionId, subIssuesId, children])
  return { place, attach, descriptionId, subIssuesId }
}
