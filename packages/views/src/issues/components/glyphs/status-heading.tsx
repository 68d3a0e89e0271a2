import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { StatusIcon } from './status-icon.tsx'

/** Above a group or a column of issues. */
export function StatusHeading({ status, count }: { status: string; count: number }) {
  const ws = useWorkspaceId()
  const { categoryOf, colorOf, iconOf } = useIssueStatuses(ws)
  const labelOf = useStatusLabel(ws)
  return (
    <span className="flex min-w-0 items-center gap-2 text-label">
      <StatusIcon
        status={status}
        category={categoryOf(status)}
        color={colorOf(status)}
        icon={iconOf(status)}
        className="size-3"
      />
      <span className="truncate">{labelOf(status)}</span>
      <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
    </span>
  )
}
