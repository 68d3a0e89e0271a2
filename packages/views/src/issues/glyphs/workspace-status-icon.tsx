import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { StatusIcon, type StatusIconProps } from './status-icon.tsx'

interface WorkspaceStatusIconProps extends Pick<StatusIconProps, 'status' | 'category' | 'inheritColor' | 'className'> {
  /** The workspace that the status belongs to. Defaults to the current one. */
  wsId?: string
}

/** A `StatusIcon` that looks up the colour and shape which the workspace has chosen for the status. */
export function WorkspaceStatusIcon({ wsId, status, category, ...props }: WorkspaceStatusIconProps) {
  const currentWsId = useWorkspaceId()
  const { categoryOf, colorOf, iconOf } = useIssueStatuses(wsId ?? currentWsId)
  return (
    <StatusIcon
      status={status}
      category={category ?? categoryOf(status)}
      color={colorOf(status)}
      icon={iconOf(status)}
      {...props}
    />
  )
}
