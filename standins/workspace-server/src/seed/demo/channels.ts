/*
 * Connects chat bots to agents on several platforms and fills one of them with groups. All rows
 * are written as Mira in her workspace, and the bot groups need the DingTalk bot to be stored
 * first, because they point to its id.
 */
import {
  botGroups,
  detailsOf,
  installations,
  missingPlatforms,
  type StoredChannelInstallation,
} from '../../channels/installations.ts'
import { insert } from '../../engine/write.ts'
import type { Cast } from './cast.ts'
import type { AgentKey } from './people.ts'

const day = 86_400_000

/** Adds bots in several states: one lacks a permission, one is signed out, and the agent of one was deleted. */
export function addChannels(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const workspace_id = call.workspace.id
  // The extra fields come last, so they replace the active status and the details of the channel.
  const connect = (channel: string, agentId: string, more: Partial<StoredChannelInstallation> = {}) =>
    insert<StoredChannelInstallation>(call, installations, {
      workspace_id,
      channel,
      agent_id: agentId,
      status: 'active',
      ...detailsOf(channel),
      ...more,
    })
  const idOf = (key: AgentKey) => cast.actor(key).id
  connect('slack', idOf('otis'))
  // A new id matches no agent, which makes this the bot whose agent is gone.
  connect('slack', call.store.newId())
  connect('lark', idOf('pico'))
  connect('weixin', idOf('otis'), { status: 'expired' })
  connect('weixin', idOf('fern'))
  const bot = connect('dingtalk', idOf('otis'), { bot_identity_issue: 'missing_qyapi_chat_manage' })
  const titles = ['Field team north', 'Ferry planning', 'Night shift', '']
  // The first four groups were active 0.2 to 3.2 days ago, the others 44 to 67 days ago. From
  // index 4 the list of titles has run out, so the name becomes Region 4 and so on.
  for (let index = 0; index < 28; index += 1)
    insert(call, botGroups, {
      workspace_id,
      parent_id: bot.id,
      conversation_id: `cid${String(4821 + index * 37)}`,
      conversation_title: titles[index] ?? `Region ${index}`,
      mention_count: (index * 7) % 12,
      last_active_at: new Date(now.getTime() - (index < 4 ? index + 0.2 : 40 + index) * day).toISOString(),
    })
  insert(call, missingPlatforms, { workspace_id, channel: 'telegram' })
}
