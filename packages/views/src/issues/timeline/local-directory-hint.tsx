import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectResourcesOptions } from '@quorvel/core/projects/project-list.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ProjectResource } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { FolderOpen, GitBranch } from 'lucide-react'
import { useLocalDaemonStatus } from '../../platform/local-daemon-status.ts'
import { localDirectoryLabel } from '../../projects/local-directory-label.ts'

interface LocalDirectoryHintProps {
  projectId: string | null | undefined
  assignedAgent: Agent | undefined
}

/** Explains what a run will do to the project's local folders on the machine where the agent runs. */
export function LocalDirectoryHint({ projectId, assignedAgent }: LocalDirectoryHintProps) {
  const ws = useWorkspaceId()
  const { daemonId: localDaemonId } = useLocalDaemonStatus()
  const runtimeId =
    assignedAgent && isAgentRuntimeBound(assignedAgent) ? (assignedAgent.runtime_id ?? undefined) : undefined
  const isRelevant = Boolean(projectId && localDaemonId)
  const { data: runtimes } = useQuery({ ...runtimeListOptions(ws), enabled: isRelevant && runtimeId !== undefined })
  const { data: resources } = useQuery({ ...projectResourcesOptions(ws, projectId ?? ''), enabled: isRelevant })
  const daemonId = assignedAgent ? runtimes?.find(({ id }) => id === runtimeId)?.daemon_id : localDaemonId
  if (!isRelevant || !daemonId) return null
  const folders = resources?.resources.filter(
    ({ resource_type, resource_ref }) => resource_type === 'local_directory' && resource_ref.daemon_id === daemonId,
  )
  if (!folders?.length) return null
  return (
    <div className="flex flex-col gap-1 rounded-card border border-dashed border-input px-3 py-2 text-caption text-muted-foreground">
      {folders.map((folder) => (
        <FolderHint key={folder.id} folder={folder} />
      ))}
    </div>
  )
}

function FolderHint({ folder }: { folder: ProjectResource }) {
  const { t } = useT('projects')
  const { local_path: path, execution_mode: mode } = folder.resource_ref
  const isWorktree = mode === 'worktree'
  const Icon = isWorktree ? GitBranch : FolderOpen
  return (
    <div>
      <p className="flex items-center gap-1.5">
        <Icon size={14} aria-hidden className="flex-none" />
        <span className="truncate">
          {isWorktree ? t(($) => $.resources.chat_hint_worktree_prefix) : t(($) => $.resources.chat_hint_prefix)}{' '}
          <span className="font-medium text-foreground">{localDirectoryLabel(folder)}</span>{' '}
          <span className="font-mono text-faint-foreground">({path})</span>
        </span>
      </p>
      {isWorktree && <p className="pl-5">{t(($) => $.resources.chat_hint_worktree_note)}</p>}
    </div>
  )
}
