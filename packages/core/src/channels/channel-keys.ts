/*
 * Builds each key by extending a shorter one, so that refreshing a prefix reaches everything below
 * it: `agentGroups('w', 'a')` is `['channels', 'w', 'dingtalk', 'groups', 'agent', 'a']`, which
 * lies under `channelKeys.all('w')`.
 */
import type { ChannelKey } from './messaging-channels.ts'

export const channelKeys = {
  all: (ws: string) => ['channels', ws] as const,
  /** The prefix of all entries of one platform. */
  ofChannel: (ws: string, channel: ChannelKey) => [...channelKeys.all(ws), channel] as const,
  installations: (ws: string, channel: ChannelKey) => [...channelKeys.ofChannel(ws, channel), 'installations'] as const,
}

export const weixinKeys = {
  login: (ws: string, loginId: string) => [...channelKeys.ofChannel(ws, 'weixin'), 'login', loginId] as const,
}

export const dingtalkKeys = {
  groups: (ws: string) => [...channelKeys.ofChannel(ws, 'dingtalk'), 'groups'] as const,
  agentGroups: (ws: string, agentId: string) => [...dingtalkKeys.groups(ws), 'agent', agentId] as const,
  // Without an agent the key still ends in an empty segment, so it names a separate entry and
  // isn't a prefix of the keys with an agent.
  inactiveGroups: (ws: string, installationId: string, agentId = '') =>
    [...dingtalkKeys.groups(ws), 'inactive', installationId, agentId] as const,
}
