/*
 * Draws one agent as a link to its page, with a second line chosen by the caller and a context
 * menu. The menu is the shared `AgentRowActions`, preceded by shortcuts to a chat and to the
 * current issue where these apply. Permissions and presence come in as props, so the row itself
 * queries neither.
 */
import type { AgentPresenceDetail } from '@quorvel/core/agents/presence.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ArrowUpRight, MessageCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorMark } from '../../../actors/actor-mark.tsx'
import { AgentRowActions } from '../../../agents/list/agent-row-actions.tsx'
import { useChatWithAgent } from '../../../chat/use-chat-with-agent.ts'
import { PanelLink } from '../../../layout/list-column/panel-link.tsx'
import { useNavigationActions } from '../../../navigation/navigation-context.tsx'
import { useRowContextMenu } from '../tree/row-context-menu.tsx'

export interface AgentPanelLinkProps {
  agent: Agent
  /**
   * Undefined if the caller has no presence entry for the agent. It is handed on to the menu as it
   * is.
   */
  detail: AgentPresenceDetail | undefined
  active: boolean
  /** The content of the second line. */
  description: ReactNode
  canManage: boolean
  /**
   * Decides only whether the menu offers a chat. It is independent of `canManage`, so a user may
   * have either one without the other.
   */
  canChat: boolean
  /** The issue on which the agent is working. */
  currentIssue?: Issue | undefined
}

/** An agent in the team panel. A right-click opens the same menu as in the list of agents. */
export function AgentPanelLink({
  agent,
  detail,
  active,
  description,
  canManage,
  canChat,
  currentIssue,
}: AgentPanelLinkProps) {
  const { t } = useT('layout')
  const { t: ofChat } = useT('chat')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const chatWith = useChatWithAgent()
  // Supplies both the right-click handler and the wrapper that renders the menu. Both must go to
  // the same link, or the click would have no menu to open.
  const menu = useRowContextMenu()
  const { id, name } = agent
  // Stays undefined when neither shortcut applies, so that `AgentRowActions` doesn't receive an
  // empty fragment as if it were content.
  const leading = (canChat || currentIssue) && (
    <>
      {canChat && (
        <DropdownMenuItem onClick={() => chatWith(id)}>
          <MessageCircle />
          {ofChat(($) => $.empty_state.chat_with_named, { name })}
        </DropdownMenuItem>
      )}
      {currentIssue && (
        <DropdownMenuItem onClick={() => push(paths.issueDetail(issueRouteRef(currentIssue)))}>
          <ArrowUpRight />
          {t(($) => $.panels.team.open_issue, { identifier: currentIssue.identifier })}
        </DropdownMenuItem>
      )}
    </>
  )
  // The trigger of the actions is hidden, because a right-click on the row opens them.
  return (
    <PanelLink
      href={paths.agentDetail(id)}
      label={name}
      active={active}
      icon={<ActorMark actorType="agent" actorId={id} size="md" showStatusDot />}
      description={description}
      onContextMenu={menu.rowProps.onContextMenu}
      menu={menu.render(
        <AgentRowActions agent={agent} presence={detail} canManage={canManage} triggerHidden leading={leading} />,
      )}
    />
  )
}
