import type { ChannelInstallation } from '../api/endpoints/channels.ts'
import type { ChannelKey } from './messaging-channels.ts'

/** An agent's active bot on one platform. */
export interface ChannelConnection {
  channel: ChannelKey
  installation: ChannelInstallation
}

/** The same platform is called Feishu in China and Lark elsewhere. */
const isLark = ({ region }: ChannelInstallation) => region === 'lark'

/** The address that opens a chat with the bot, for platforms that have such addresses. */
export function channelChatLink({ channel, installation }: ChannelConnection): string | undefined {
  const { app_id, team_id, bot_user_id, bot_username } = installation
  switch (channel) {
    case 'lark': {
      const host = isLark(installation) ? 'applink.larksuite.com' : 'applink.feishu.cn'
      return app_id ? `https://${host}/client/bot/open?appId=${encodeURIComponent(app_id)}` : undefined
    }
    case 'slack':
      return team_id && bot_user_id
        ? `https://app.slack.com/client/${encodeURIComponent(team_id)}/${encodeURIComponent(bot_user_id)}`
        : undefined
    case 'telegram':
      return bot_username ? `https://t.me/${encodeURIComponent(bot_username)}` : undefined
    default:
      return undefined
  }
}

/** The bot's settings page on Lark or Feishu. */
export function larkAppPage(installation: ChannelInstallation): string | undefined {
  const host = isLark(installation) ? 'open.larksuite.com' : 'open.feishu.cn'
  return installation.app_id ? `https://${host}/app/${encodeURIComponent(installation.app_id)}` : undefined
}
