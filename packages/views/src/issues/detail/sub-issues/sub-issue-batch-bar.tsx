import type { Issue } from '@quorvel/core/types/issue.ts'
import { useState } from 'react'
import { BatchActionToolbar } from '../../batch/batch-action-toolbar.tsx'
import { useIssueSurfaceSelection } from '../../surface/context/selection.tsx'

/** The toolbar for selected sub-issues. It covers the section's header, so that the rows don't move when it appears. */
export function SubIssueBatchBar({ issues }: { issues: readonly Issue[] }) {
  const { selectedIds } = useIssueSurfaceSelection()
  const isNeeded = issues.some(({ id }) => selectedIds.has(id))
  // Stays mounted afterwards, because the toolbar also contains dialogs and has an exit animation.
  const [isMounted, setMounted] = useState(isNeeded)
  if (isNeeded && !isMounted) setMounted(true)
  if (!isMounted) return null
  return (
    <div className="sticky top-2 z-20 -mb-1.5 h-0 -translate-y-1.5">
      <BatchActionToolbar issues={issues} placement="inline" clearSelectionOnApply />
    </div>
  )
}
