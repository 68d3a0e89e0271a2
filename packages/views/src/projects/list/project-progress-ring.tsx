/*
 * Draws the progress of a project as a ring with the numbers beside it, such as 3/8.
 */
import { getProjectProgress } from '@quorvel/core/projects/project-progress.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { ProgressRing } from '@quorvel/ui/components/progress-ring.tsx'
import { CollectionEmptyValue } from '../../layout/collection-list/collection-cells.tsx'

/** A ring that shows the percentage of a project's issues that are completed. */
export function ProjectProgressRing({ project }: { project: Project }) {
  const { completed, scope } = getProjectProgress(project)
  // With a scope of 0 there is no share to show, so the usual empty value appears and the ring
  // doesn't get a total of 0.
  if (scope === 0) return <CollectionEmptyValue />
  return (
    <span className="flex items-center gap-1.5 tabular-nums">
      <ProgressRing done={completed} total={scope} />
      {completed}/{scope}
    </span>
  )
}
