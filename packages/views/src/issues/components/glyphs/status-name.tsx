/*
 * Draws a status glyph and its label with the looks set in the current workspace. It returns two
 * siblings without a wrapper, so the caller provides the row, as StatusHeading does with its flex
 * span and gap.
 */
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { StatusIcon } from './status-icon.tsx'

/** A status as the workspace set it up: its glyph, then its name. */
export function StatusName({ status, iconClassName = 'size-3.5' }: { status: string; iconClassName?: string }) {
  const ws = useWorkspaceId()
  const { categoryOf, colorOf, iconOf } = useIssueStatuses(ws)
  const labelOf = useStatusLabel(ws)
  return (
    <>
      <StatusIcon
        status={status}
        category={categoryOf(status)}
        color={colorOf(status)}
        icon={iconOf(status)}
        className={iconClassName}
      />
      <span className="truncate">{labelOf(status)}</span>
    </>
  )
}
