import { isArchivableAgent } from '@quorvel/core/agents/agent-kinds.ts'
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Archive, ArchiveRestore, CircleStop, Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { useArchiveAgent } from '../use-agent-actions.ts'

/** What the user must confirm: cancelling all runs of an agent, or archiving it. */
export type AgentQuestion = 'cancel' | 'archive'

interface AgentMenuItemsProps {
  agent: Agent
  presence: AgentPresenceDetail | undefined
  /** True if the viewer owns the agent or is an admin. */
  canManage: boolean
  onOpenSettings: () => void
  onAsk: (question: AgentQuestion) => void
  /** More items, which are shown before those that restore or archive the agent. */
  children?: ReactNode
}

/** The menu items that an agent's page and its row in a list have in common. */
export function AgentMenuItems({ agent, presence, canManage, onOpenSettings, onAsk, children }: AgentMenuItemsProps) {
  const { t } = useT('agents')
  const archive = useArchiveAgent()
  const isArchived = Boolean(agent.archived_at)
  const hasWork = presence !== undefined && presence.runningCount + presence.queuedCount > 0
  return (
    <>
      <DropdownMenuItem onClick={onOpenSettings}>
        <Settings />
        {t(($) => $.detail.settings)}
      </DropdownMenuItem>
      {canManage && !isArchived && hasWork && (
        <DropdownMenuItem onClick={() => onAsk('cancel')}>
          <CircleStop />
          {t(($) => $.row_actions.cancel_all_tasks)}
        </DropdownMenuItem>
      )}
      {children}
      {canManage && isArchived && (
        <DropdownMenuItem onClick={() => void archive(agent.id, false)}>
          <ArchiveRestore />
          {t(($) => $.row_actions.restore)}
        </DropdownMenuItem>
      )}
      {canManage && !isArchived && isArchivableAgent(agent) && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={() => onAsk('archive')}>
            <Archive />
            {t(($) => $.row_actions.archive)}
          </DropdownMenuItem>
        </>
      )}
    </>
  )
}
