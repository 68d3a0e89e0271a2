/*
 * Checks chat links, the order and identity of a bot's DingTalk groups, Weixin login states and
 * Weixin conflicts. Raw fields first go through the response schemas where the tested functions
 * expect parsed data, and the results are then compared with literal values. The functions under
 * test get all their input as arguments, so the tests share nothing but one constant list of
 * groups and can run in any order.
 */
import { expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { ChannelInstallationSchema, ListDingTalkGroupsResponseSchema } from '../api/endpoints/channels.ts'
import type { ChannelKey } from './messaging-channels.ts'
import { channelChatLink } from './channel-links.ts'
import { getDingTalkBotIdentity, groupsOfBot } from './dingtalk-groups.ts'
import { isWeixinLoginPending, pollsProvider, weixinConflict } from './weixin-login.ts'

// Each row gives the platform, the installation's fields and the expected link. Identifiers are
// escaped, so "T/1" becomes "T%2F1" and can't add a path segment. A missing identifier gives no
// link at all instead of a broken one, and without the region "lark" the Feishu host is used.
it.each<[ChannelKey, object, string | undefined]>([
  ['lark', { app_id: 'a b', region: 'lark' }, 'https://applink.larksuite.com/client/bot/open?appId=a%20b'],
  ['lark', { app_id: 'cli' }, 'https://applink.feishu.cn/client/bot/open?appId=cli'],
  ['lark', {}, undefined],
  ['slack', { team_id: 'T/1', bot_user_id: 'U1' }, 'https://app.slack.com/client/T%2F1/U1'],
  ['slack', { team_id: 'T1' }, undefined],
  ['telegram', { bot_username: 'relay' }, 'https://t.me/relay'],
  ['wecom', { bot_name: 'Relay' }, undefined],
])('links to a chat on %s with %o', (channel, fields, link) => {
  const installation = ChannelInstallationSchema.parse({ id: '1', ...fields })
  expect(channelChatLink({ channel, installation })).toBe(link)
})

/**
 * Neither the missing time of "a1" nor the unreadable "soon" of "b" counts as activity. "old" and
 * "new" have no title but do have a time, so they show that activity outranks the title.
 */
const { groups } = ListDingTalkGroupsResponseSchema.parse({
  groups: [
    { conversation_id: 'untitled', bots: [{ installation_id: 'bot', bot_identity_issue: 'missing' }] },
    { conversation_id: 'b', conversation_title: 'Boats', bots: [{ installation_id: 'bot', last_active_at: 'soon' }] },
    { conversation_id: 'old', bots: [{ installation_id: 'bot', bot_name: 'Relay', last_active_at: '2026-01-01' }] },
    { conversation_id: 'a2', conversation_title: 'Ants', bots: [{ installation_id: 'bot' }] },
    { conversation_id: 'a1', conversation_title: 'Ants', bots: [{ installation_id: 'bot' }] },
    { conversation_id: 'new', bots: [{ installation_id: 'bot', last_active_at: '2026-02-01' }] },
    { conversation_id: 'other', bots: [{ installation_id: 'another' }] },
  ],
})

it('lists the groups of a bot by activity, then by title, and those without a title last', () => {
  // "a1" and "a2" share the title "Ants", so their conversation ids decide. "other" is absent
  // because it holds a different installation.
  expect(groupsOfBot(groups, 'bot').map(({ group }) => group.conversation_id)).toEqual([
    'new',
    'old',
    'a1',
    'a2',
    'b',
    'untitled',
  ])
  // The two fields come from different groups: the name from "old" and the issue from "untitled".
  expect(getDingTalkBotIdentity(groups, 'bot')).toMatchObject({ bot_name: 'Relay', bot_identity_issue: 'missing' })
  expect(getDingTalkBotIdentity(groups, 'nobody')).toBeUndefined()
})

it('asks Weixin only while an answer can come without the person’s number', () => {
  const statuses = ['wait', 'scaned', 'need_verify_code', 'verify_code_blocked', 'binded_redirect', 'confirmed']
  // "need_verify_code" counts as pending because it contains "verif", while "verify_code_blocked"
  // is excluded by name although it contains that too.
  expect(statuses.filter(isWeixinLoginPending)).toEqual(['wait', 'scaned', 'need_verify_code'])
  expect(statuses.filter(pollsProvider)).toEqual(['wait', 'scaned'])
})

it('names the agent that holds a Weixin account, and takes no other refusal for that', () => {
  const refusal = (status: number, body: object) => new ApiError('No.', status, 'Refused', body)
  const code = 'weixin_already_connected'
  // An agent id that isn't a string is dropped without rejecting the whole body, so the name still
  // gets through.
  expect(weixinConflict(refusal(409, { code, agent_name: 'Fern', agent_id: 7 }))).toEqual({ code, agent_name: 'Fern' })
  expect(weixinConflict(refusal(400, { code }))).toBeUndefined()
  expect(weixinConflict(refusal(409, { code: 'other' }))).toBeUndefined()
})
