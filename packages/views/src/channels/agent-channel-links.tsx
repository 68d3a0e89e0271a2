/*
 * Shows where an agent can be reached on chat platforms: a button that opens the chat if a link
 * can be built, otherwise the name of the bot as plain text. The connections come from
 * `useMessagingChannels` and are narrowed to the given agent. Each one gets a component of its
 * own, because a hook has to run for each connection.
 */
import { channelChatLink, type ChannelConnection } from '@quorvel/core/channels/channel-links.ts'
import { useMessagingChannels } from '@quorvel/core/channels/use-messaging-channels.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { openExternal } from '../platform/open-external.ts'
import { IntegrationChannelIcon } from './integration-channel-icon.tsx'
import { useDingTalkBot } from './use-dingtalk-bot.ts'

/** Links to an agent's chats on other platforms. */
export function AgentChannelLinks({ agent }: { agent: Pick<Agent, 'id'> }) {
  const connections = useMessagingChannels().connections.filter(
    ({ installation }) => installation.agent_id === agent.id,
  )
  if (connections.length === 0) return null
  return (
    <div className="flex flex-wrap items-center gap-2">
      {connections.map((connection) => (
        <AgentChannelContact key={connection.installation.id} connection={connection} />
      ))}
    </div>
  )
}

function AgentChannelContact({ connection }: { connection: ChannelConnection }) {
  const { t } = useT('settings')
  // Called before the branch on `link`, since hooks must run in the same order on each render,
  // although the identity matters only for the name further down.
  const { identity } = useDingTalkBot(connection)
  const { channel, installation } = connection
  const link = channelChatLink(connection)
  if (link)
    return (
      <Button variant="outline" onClick={() => openExternal(link)}>
        <IntegrationChannelIcon channel={channel} />
        {t(($) => $.channels.find_me, { platform: t(($) => $[channel].section_title) })}
      </Button>
    )
  // WeCom has the name on the installation itself, and the other channels rely on the identity
  // from the hook. A connection with neither link nor name renders nothing.
  const name = channel === 'wecom' ? installation.bot_name : identity?.bot_name
  if (!name) return null
  return (
    <span className="flex items-center gap-2 text-label font-normal">
      <IntegrationChannelIcon channel={channel} />
      {name}
    </span>
  )
}
