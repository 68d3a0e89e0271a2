import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { WorkspaceStatusIcon } from './workspace-status-icon.tsx'

/** The icon and name of a status, as configured in the workspace. */
export function StatusName({ status, iconClassName = 'size-3.5' }: { status: string; iconClassName?: string }) {
  const labelOf = useStatusLabel(useWorkspaceId())
  return (
    <>
      <WorkspaceStatusIcon status={status} className={iconClassName} />
      <span className="truncate">{labelOf(status)}</span>
    </>
  )
}
