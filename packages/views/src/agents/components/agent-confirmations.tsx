import { isOrsaAgent } from '@quorvel/core/agents/agent-kinds.ts'
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { TriangleAlert } from 'lucide-react'
import { Confirm } from '../../modals/confirm.tsx'
import { useArchiveAgent, useCancelAgentRuns } from '../use-agent-actions.ts'

interface AgentConfirmationProps {
  agent: Agent
  open: boolean
  onOpenChange: (open: boolean) => void
}

/**
 * Returns a text that says how many running and queued runs would be cancelled. `t` must belong to the namespace
 * "agents".
 */
export function describeCancelImpact(running: number, queued: number, t: Lookup): string {
  const parts = [
    running > 0 && t(($) => $.row_actions.cancel_dialog_running, { count: running }),
    queued > 0 && t(($) => $.row_actions.cancel_dialog_queued, { count: queued }),
  ].filter(Boolean)
  if (parts.length === 0) return t(($) => $.row_actions.cancel_dialog_no_tasks)
  return t(($) => $.row_actions.cancel_dialog_impact, { summary: parts.join(' + '), count: running + queued })
}

/** A dialog that cancels all runs of an agent after a confirmation. */
export function CancelRunsConfirmation({
  agent,
  presence,
  open,
  onOpenChange,
}: AgentConfirmationProps & { presence: AgentPresenceDetail | undefined }) {
  const { t } = useT('agents')
  const cancelRuns = useCancelAgentRuns()
  const { runningCount = 0, queuedCount = 0 } = presence ?? {}
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.row_actions.cancel_dialog_title, { name: agent.name })}
      description={describeCancelImpact(runningCount, queuedCount, t)}
      note={
        <>
          {runningCount > 0 && `${t(($) => $.row_actions.cancel_dialog_running_note)} `}
          {t(($) => $.row_actions.cancel_dialog_irreversible)}
        </>
      }
      cancelLabel={t(($) => $.row_actions.cancel_dialog_keep)}
      confirmLabel={t(($) => $.row_actions.cancel_dialog_confirm)}
      destructive
      onConfirm={() => void cancelRuns(agent.id)}
    />
  )
}

/** A dialog that archives an agent after a confirmation. */
export function ArchiveAgentConfirmation({ agent, open, onOpenChange }: AgentConfirmationProps) {
  const { t } = useT('agents')
  const archive = useArchiveAgent()
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={
        <span className="flex items-center gap-3">
          <span className="grid size-8 flex-none place-items-center rounded-full bg-destructive-wash text-destructive">
            <TriangleAlert size={16} aria-hidden />
          </span>
          <span className="min-w-0 wrap-anywhere">
            {t(($) => $.row_actions.archive_dialog_title, { name: agent.name })}
          </span>
        </span>
      }
      description={t(($) => $.row_actions.archive_dialog_description)}
      note={isOrsaAgent(agent) && t(($) => $.row_actions.archive_dialog_orsa_note)}
      cancelLabel={t(($) => $.row_actions.archive_dialog_cancel)}
      confirmLabel={t(($) => $.row_actions.archive_dialog_confirm)}
      destructive
      onConfirm={() => void archive(agent.id, true)}
    />
  )
}
