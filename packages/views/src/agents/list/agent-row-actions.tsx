/*
 * Provides the menu of a single agent in a list, together with the confirmations that some of its
 * items ask for. An item doesn't open a dialog itself. It reports a question, which the outer
 * component keeps in its state and answers by rendering the matching dialog next to the menu. This
 * lets the dialog stay open after the menu has closed and its items are unmounted.
 */
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Copy, ExternalLink } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { ArchiveAgentConfirmation, CancelRunsConfirmation } from '../components/agent-confirmations.tsx'
import { AgentMenuItems, type AgentQuestion } from '../components/agent-menu-items.tsx'

export interface AgentRowActionsProps {
  agent: Agent
  presence: AgentPresenceDetail | undefined
  /** True if the viewer owns the agent or is an admin. */
  canManage: boolean
  /** Additional menu items that are shown first. */
  leading?: ReactNode
  /** Hides the menu's button, so that the menu only opens on a right-click. */
  triggerHidden?: boolean
}

/** The menu of an agent in a list. To keep long lists fast, its items and dialogs are only mounted when they open. */
export function AgentRowActions({ triggerHidden = false, ...props }: AgentRowActionsProps) {
  const { t } = useT('agents')
  const { agent, presence } = props
  // While this is undefined, neither dialog is mounted, so a list of 500 agents has no dialogs
  // until someone asks for one.
  const [question, setQuestion] = useState<AgentQuestion>()
  // Ignores the value that `onOpenChange` passes. The dialogs are mounted already open, so the
  // only change they can report is that they close.
  const close = () => setQuestion(undefined)
  return (
    <>
      <CollectionRowMenu label={t(($) => $.row.actions_aria)} contentClassName="w-auto" triggerHidden={triggerHidden}>
        <RowMenuItems {...props} onAsk={setQuestion} />
      </CollectionRowMenu>
      {question === 'cancel' && <CancelRunsConfirmation open agent={agent} presence={presence} onOpenChange={close} />}
      {question === 'archive' && <ArchiveAgentConfirmation open agent={agent} onOpenChange={close} />}
    </>
  )
}

/**
 * Leaves out `triggerHidden`, because it concerns the menu's button and not the items.
 */
interface RowMenuItemsProps extends Omit<AgentRowActionsProps, 'triggerHidden'> {
  onAsk: (question: AgentQuestion) => void
}

/**
 * A component of its own, so that the hooks for paths and navigation only run while the menu is
 * open. In the outer component they would run for every row of the list.
 */
function RowMenuItems({ leading, ...props }: RowMenuItemsProps) {
  const { t } = useT('agents')
  const { t: ofCommon } = useT('common')
  const paths = useWorkspacePaths()
  // Takes an intent, here a new tab in the foreground, and the agent's name along with the path.
  // The settings use `push` instead, which only needs the path.
  const navigate = useIntentNavigate()
  const { push } = useNavigationActions()
  // An archived agent doesn't get the item for duplicating. For the others, the ID is put into the
  // link with `URLSearchParams`, which escapes it: an ID such as "a&b" would become
  // "duplicate=a%26b" and not break the query.
  const { id, name, archived_at: archivedAt } = props.agent
  return (
    <>
      {leading && (
        <>
          {leading}
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuItem onClick={() => navigate(paths.agentDetail(id), 'foreground-tab', name)}>
        <ExternalLink />
        {ofCommon(($) => $.navigation.open_in_new_tab)}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <AgentMenuItems {...props} onOpenSettings={() => push(`${paths.agentDetail(id)}?view=general`)}>
        {!archivedAt && (
          <DropdownMenuItem
            render={<AppLink href={`${paths.newAgentManual()}?${new URLSearchParams({ duplicate: id })}`} />}
          >
            <Copy />
            {t(($) => $.row_actions.duplicate)}
          </DropdownMenuItem>
        )}
      </AgentMenuItems>
    </>
  )
}
