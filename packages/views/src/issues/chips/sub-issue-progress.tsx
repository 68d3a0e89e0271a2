import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import { ProgressRing } from '@quorvel/ui/components/progress-ring.tsx'

/** Shows how many of an issue's sub-issues are done. */
export const SubIssueProgress = ({ done, total }: ChildProgress) => (
  <span className="inline-flex flex-none items-center gap-1 text-caption text-muted-foreground tabular-nums">
    <ProgressRing done={done} total={total} size={14} />
    {done}/{total}
  </span>
)
