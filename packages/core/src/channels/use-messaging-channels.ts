import { useQueries } from '@tanstack/react-query'
import { isAdminRole } from '../agents/permissions.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import { useCurrentMember } from '../workspace/members.ts'
import { channelInstallationsOptions } from './channel-data.ts'
import { CHANNEL_INTEGRATIONS, type ChannelKey } from './messaging-channels.ts'
import type { ChannelConnection } from './channel-links.ts'

/** The order in which an agent's connections are listed. It isn't the order of the platforms in the settings. */
const CONNECTION_ORDER: readonly ChannelKey[] = ['lark', 'slack', 'dingtalk', 'wecom', 'weixin', 'telegram']

/** Platforms to which an agent's owner may connect it. The others need a workspace owner or admin. */
const OWNER_MANAGED: readonly ChannelKey[] = ['lark', 'dingtalk', 'weixin']

/** All chat platforms of the current workspace, and who may manage what on them. */
export function useMessagingChannels() {
  const wsId = useWorkspaceId()
  const { userId, role, member } = useCurrentMember(wsId)
  const results = useQueries({
    queries: CHANNEL_INTEGRATIONS.map((channel) => ({
      ...channelInstallationsOptions(channel, wsId),
      enabled: wsId !== '' && member !== undefined,
    })),
  })
  const queries = Object.fromEntries(
    CHANNEL_INTEGRATIONS.map((channel, index) => [channel, results[index]!]),
  ) as Record<ChannelKey, (typeof results)[number]>

  const connections = CONNECTION_ORDER.flatMap((channel) =>
    (queries[channel].data?.installations ?? []).flatMap((installation): ChannelConnection[] =>
      installation.status === 'active' ? [{ channel, installation }] : [],
    ),
  )
  const isAdmin = isAdminRole(role)
  return {
    wsId,
    queries,
    connections,
    isAdmin,
    canManage: (channel: ChannelKey, agent: Pick<Agent, 'owner_id'>): boolean =>
      member !== undefined && (isAdmin || (OWNER_MANAGED.includes(channel) && agent.owner_id === userId)),
    /** Whether new bots can be connected to this platform on this server. */
    available: (channel: ChannelKey): boolean => {
      const { data } = queries[channel]
      return data !== undefined && data.configured && data.install_supported
    },
  }
}

export type MessagingChannels = ReturnType<typeof useMessagingChannels>
