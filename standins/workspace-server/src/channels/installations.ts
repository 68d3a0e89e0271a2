import { records, type Stored } from '../engine/records.ts'

/** An agent's bot on a chat platform. */
export interface StoredChannelInstallation extends Stored {
  workspace_id: string
  channel: string
  agent_id: string
  status: 'active' | 'expired'
  /** DingTalk only: why the platform doesn't provide the bot's name. */
  bot_identity_issue?: string
}
export const installations = records<StoredChannelInstallation>('channel_installation', 'connection')

/** A platform that this server has not configured for a workspace. */
export interface MissingPlatform extends Stored {
  workspace_id: string
  channel: string
}
export const missingPlatforms = records<MissingPlatform>('missing_platform', 'platform')

/** A group chat in which a DingTalk bot was seen. Its parent is the installation. */
export interface StoredBotGroup extends Stored {
  workspace_id: string
  parent_id: string
  conversation_id: string
  conversation_title: string
  last_active_at?: string
  mention_count: number
}
export const botGroups = records<StoredBotGroup>('dingtalk_group', 'group')

/** The details that a platform would return for a new bot. */
const details: Record<string, Record<string, string>> = {
  lark: { app_id: 'cli_practice', region: 'feishu' },
  slack: { team_id: 'T0PRACTICE', bot_user_id: 'U0PRACTICE' },
  telegram: { bot_username: 'practice_bot' },
  wecom: { bot_name: 'Practice bot' },
  dingtalk: {},
  weixin: {},
}
export const detailsOf = (channel: string): Record<string, string> => details[channel] ?? {}
