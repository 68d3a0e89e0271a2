import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { pinListOptions } from '@quorvel/core/pins/pin-data.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { canDeleteProject } from '@quorvel/core/projects/project-rules.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { ProjectRowActions, type ProjectRowActionsProps } from './project-row-actions.tsx'

export type ProjectMenuProps = Omit<ProjectRowActionsProps, 'pinned' | 'canDelete'>

/** A project's menu for places that know neither the person's pins nor their rights. */
export function ProjectMenu(props: ProjectMenuProps) {
  const { id } = props.project
  const ws = useWorkspaceId()
  const userId = useAuthStore((state) => state.user?.id)
  const { role } = useCurrentMember(ws)
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const { data: pinned = false } = useQuery({
    ...pinListOptions(ws, userId ?? ''),
    select: (pins) => pins.some(({ item_type, item_id }) => item_type === 'project' && item_id === id),
  })
  return (
    <ProjectRowActions {...props} pinned={pinned} canDelete={canDeleteProject(props.project, userId, role, agents)} />
  )
}
