/*
 * Renders one start command as a pending row, or as a failed row with retry and dismiss. The
 * command holds only a repo and a name, so the component first looks for the matching declaration
 * in `configs`, which supplies the label, the run for a retry and the permission to control it.
 */
import type { IssueEnvironmentCommand } from '@quorvel/core/api/endpoints/environments.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Server } from 'lucide-react'
import type { DeclaredEnvironment, EnvironmentConfig } from './environment-start-menu.tsx'
import type { ActorNameOf } from './environment-texts.ts'
import { FailedStartRow } from './failed-start-row.tsx'
import { PendingState, StatusRow } from './status-row.tsx'

interface StartCommandRowProps {
  command: IssueEnvironmentCommand
  hasFailed: boolean
  configs: readonly EnvironmentConfig[]
  actorName: ActorNameOf
  offline: boolean
  /** Starts the environment again, in the workspace of a run. */
  onStart: (taskId: string, command: IssueEnvironmentCommand) => void
  onDismiss: () => void
}

/** A start command whose environment isn't listed, because it is still starting or has failed to. */
export function StartCommandRow({
  command,
  hasFailed,
  configs,
  actorName,
  offline,
  onStart,
  onDismiss,
}: StartCommandRowProps) {
  const { t } = useT('issues')
  const { runtime_id, repo, name, status, error } = command
  const isIt = (declared: DeclaredEnvironment) => declared.repo === repo && declared.name === name
  // The runtime has to match too, since two machines can declare the same repo and name. The
  // config may be missing, and the code below copes with that.
  const config = configs.find((each) => each.runtime_id === runtime_id && each.environments.some(isIt))
  // `||` rather than `??`, so that an empty label also falls back to the name.
  const title = config?.environments.find(isIt)?.label || name
  const by = t(($) => $.environments.started_by, { name: actorName(command) })
  if (!hasFailed)
    return (
      <StatusRow
        className="mx-3"
        icon={<Server size={14} aria-hidden className="text-warning" />}
        title={title}
        state={<PendingState label={t(($) => $.environments.state.starting)} />}
        meta={`${by} · ${t(($) => $.environments.waiting_ready)}`}
      />
    )
  // Prefers the run of the current declaration to the one the command was sent for. If neither has
  // an id, retrying is disabled.
  const taskId = config?.task_id || command.task_id
  const failed = t(($) => $.environments.action_failed.start)
  // An expired command got no answer, so it has its own texts. Other failures show the server's
  // error, or the general text if there is none.
  const isExpired = status === 'expired'
  return (
    <FailedStartRow
      title={title}
      state={isExpired ? t(($) => $.environments.no_response) : failed}
      meta={`${by} · ${isExpired ? t(($) => $.environments.log.no_response) : error || failed}`}
      error={error}
      canRetry={Boolean(taskId) && (config?.can_control ?? true) && !offline}
      onRetry={() => taskId && onStart(taskId, command)}
      onDismiss={onDismiss}
    />
  )
}
