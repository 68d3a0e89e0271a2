/** Chat platforms on which agents can have a bot, in the order of every list of them. Lark and Feishu share a key. */
export const CHANNEL_INTEGRATIONS = ['lark', 'slack', 'dingtalk', 'wecom', 'telegram', 'weixin'] as const
export type ChannelKey = (typeof CHANNEL_INTEGRATIONS)[number]

export const isChannelIntegration = (value: string | null | undefined): value is ChannelKey =>
  CHANNEL_INTEGRATIONS.some((channel) => channel === value)

/** Every entry of a channel lies below its key and the workspace, so that one refresh covers all of them. */
export const channelKeys = {
  all: (channel: ChannelKey, ws: string) => [channel, ws] as const,
  installations: (channel: ChannelKey, ws: string) => [channel, ws, 'installations'] as const,
}

export const weixinKeys = {
  login: (ws: string, loginId: string) => [...channelKeys.all('weixin', ws), 'login', loginId] as const,
}

export const dingtalkKeys = {
  groups: (ws: string) => [...channelKeys.all('dingtalk', ws), 'groups'] as const,
  agentGroups: (ws: string, agentId: string) => [...dingtalkKeys.groups(ws), 'agent', agentId] as const,
  inactiveGroups: (ws: string, installationId: string, agentId = '') =>
    [...dingtalkKeys.groups(ws), 'inactive', installationId, agentId] as const,
}
