import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { StatusIcon, type StatusIconProps } from './status-icon.tsx'

/** The glyph of a status as the workspace set it up, where nobody has its catalog at hand. */
export function WorkspaceStatusIcon({
  status,
  category,
  ...props
}: Pick<StatusIconProps, 'status' | 'category' | 'inheritColor' | 'className'>) {
  const { categoryOf, colorOf, iconOf } = useIssueStatuses(useWorkspaceId())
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
