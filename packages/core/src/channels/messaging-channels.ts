/** Chat platforms on which agents can have a bot, in display order. Lark and Feishu share a key. */
export const CHANNEL_INTEGRATIONS = ['lark', 'slack', 'dingtalk', 'wecom', 'telegram', 'weixin'] as const
export type ChannelKey = (typeof CHANNEL_INTEGRATIONS)[number]

export const isChannelIntegration = (value: string | null | undefined): value is ChannelKey =>
  CHANNEL_INTEGRATIONS.some((channel) => channel === value)
