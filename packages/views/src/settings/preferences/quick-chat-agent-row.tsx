import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { canAssignAgent } from '../../issues/pickers/can-assign-agent.ts'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'

/** Represents "last used agent" in the select. No agent has this id. */
const LAST_USED_AGENT = '__last_used__'

/** Selects the agent for new quick chats. */
export function QuickChatAgentRow() {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { userId, role } = useCurrentMember(ws)
  const { data: agents = [] } = useQuery(agentListOptions(ws))
  const chosen = useChatStore((state) => state.quickChatAgentId)
  const setChosen = useChatStore((state) => state.setQuickChatAgentId)
  const isEnabled = useChatStore((state) => state.floatingChatEnabled)
  const label = t(($) => $.chat.ask_agent_label)
  const items = [
    { value: LAST_USED_AGENT, label: t(($) => $.chat.ask_agent_last_used) },
    ...agents
      .filter((agent) => !agent.archived_at && canAssignAgent(agent, userId, role))
      .map(({ id, name }) => ({ value: id, label: name })),
  ]
  return (
    <SettingsRow label={label} description={t(($) => $.chat.ask_agent_hint)} size="select">
      <SettingsSelect
        label={label}
        items={items}
        // If the stored agent is archived, show "last used agent", but keep the setting in case the agent is restored.
        value={items.some(({ value }) => value === chosen) && chosen ? chosen : LAST_USED_AGENT}
        disabled={!isEnabled}
        onChange={(value) => setChosen(value === LAST_USED_AGENT ? null : value)}
      />
    </SettingsRow>
  )
}
