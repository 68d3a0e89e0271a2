import { dingtalkAgentGroupsOptions } from '@quorvel/core/channels/channel-data.ts'
import type { ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { getDingTalkBotIdentity } from '@quorvel/core/channels/dingtalk-groups.ts'
import { useQuery } from '@tanstack/react-query'

/**
 * Returns the groups and name of a DingTalk bot, and whether it lacks a permission. Sends no requests for bots of other
 * platforms.
 */
export function useDingTalkBot({ channel, installation }: ChannelConnection) {
  const { id, workspace_id, agent_id } = installation
  const isDingTalk = channel === 'dingtalk'
  const query = useQuery({
    ...dingtalkAgentGroupsOptions(workspace_id, agent_id),
    enabled: isDingTalk && workspace_id !== '' && agent_id !== '',
  })
  const identity =
    isDingTalk && query.data
      ? (query.data.bot_identities[id] ?? getDingTalkBotIdentity(query.data.groups, id))
      : undefined
  return { query, identity }
}
