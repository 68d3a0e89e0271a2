import { isArchivableAgent } from '@quorvel/core/agents/agent-kinds.ts'
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Archive, ArchiveRestore, CircleStop, Settings } from 'lucide-react'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'

interface AgentMoreMenuProps {
  agent: Agent
  presence: AgentPresenceDetail | undefined
  canEdit: boolean
  onOpenSettings: () => void
  onCancelRuns: () => void
  onArchive: () => void
  onRestore: () => void
}

export function AgentMoreMenu({
  agent,
  presence,
  canEdit,
  onOpenSettings,
  onCancelRuns,
  onArchive,
  onRestore,
}: AgentMoreMenuProps) {
  const { t } = useT('agents')
  const isArchived = Boolean(agent.archived_at)
  const hasWork = presence !== undefined && presence.runningCount + presence.queuedCount > 0
  return (
    <MoreActionsMenu>
      <DropdownMenuItem onClick={onOpenSettings}>
        <Settings />
        {t(($) => $.detail.settings)}
      </DropdownMenuItem>
      {canEdit && hasWork && (
        <DropdownMenuItem onClick={onCancelRuns}>
          <CircleStop />
          {t(($) => $.row_actions.cancel_all_tasks)}
        </DropdownMenuItem>
      )}
      {canEdit && isArchived && (
        <DropdownMenuItem onClick={onRestore}>
          <ArchiveRestore />
          {t(($) => $.row_actions.restore)}
        </DropdownMenuItem>
      )}
      {canEdit && !isArchived && isArchivableAgent(agent) && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={onArchive}>
            <Archive />
            {t(($) => $.row_actions.archive)}
          </DropdownMenuItem>
        </>
      )}
    </MoreActionsMenu>
  )
}
