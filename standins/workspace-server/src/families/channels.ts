import {
  detailsOf,
  botGroups,
  installations,
  missingPlatforms,
  type StoredChannelInstallation,
} from '../channels/installations.ts'
import { atLeast, type OpenCall, type WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open, type Route } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { agents } from './agents.ts'

/**
 * Simulates chat platforms. All credentials are accepted, except those that contain "practice:CODE": they are
 * rejected with that error code, for example "practice:wecom_install_rejected". A QR code leads to a page of this
 * server, on which the user confirms.
 */
const place = '/api/workspaces/:workspaceId'
const channels = ['lark', 'slack', 'dingtalk', 'wecom', 'telegram', 'weixin']
const ownerManaged = ['lark', 'dingtalk', 'weixin']

const installationsOf = ({ store, workspace }: WorkspaceCall, channel: string) =>
  installations.list(store, { workspaceId: workspace.id }).filter((held) => held.channel === channel)

const isConfigured = ({ store, workspace }: WorkspaceCall, channel: string) =>
  !missingPlatforms.list(store, { workspaceId: workspace.id }).some((missing) => missing.channel === channel)

function agentFor(call: WorkspaceCall, channel: string, agentId = call.query.get('agent_id') ?? '') {
  const agent = agents.find(call.store, agentId)
  if (!agent || agent.workspace_id !== call.workspace.id) return gone('agent')
  const mayConnect = atLeast(call, 'admin') || (ownerManaged.includes(channel) && agent.owner_id === call.userId)
  return mayConnect ? agent : forbidden('connect this agent')
}

function install(call: WorkspaceCall, channel: string, agentId: string, more: Record<string, unknown> = {}) {
  const older = installationsOf(call, channel).find(({ agent_id }) => agent_id === agentId)
  if (older?.status === 'active')
    refuse(409, 'This agent is connected already.', { code: `${channel}_agent_already_connected` })
  if (older) installations.remove(call.store, older)
  return insert<StoredChannelInstallation>(call, installations, {
    workspace_id: call.workspace.id,
    channel,
    agent_id: agentId,
    status: 'active',
    ...detailsOf(channel),
    ...more,
  })
}

function register(call: WorkspaceCall, channel: string, fields: string[]) {
  const agent = agentFor(call, channel)
  const given = readFields(Object.fromEntries(fields.map((name) => [name, text(1)])), call.body, true)
  const [, code] = /practice:(\w+)/.exec(Object.values(given).join(' ')) ?? []
  if (code) refuse(422, 'The platform does not accept this bot.', { code })
  const name = call.body['bot_name']
  return install(call, channel, agent.id, typeof name === 'string' ? { bot_name: name } : {})
}

function disconnect(call: WorkspaceCall, channel: string): void {
  const held = installationsOf(call, channel).find(({ id }) => id === call.params['installationId'])
  if (!held) return gone('connection')
  // The agent may have been deleted. Then only admins can remove the connection.
  if (!atLeast(call, 'admin')) agentFor(call, channel, held.agent_id)
  remove(call, installations, held.id, {})
}

/** A QR code that is shown and still has to be confirmed on a phone. */
interface Scan extends Stored {
  workspace_id: string
  owner_id: string
  channel: string
  agent_id: string
  status: string
  expires_at: string
}
const scans = records<Scan>('channel_scan', 'code')
const SCAN_MS = 300_000

function beginScan(call: WorkspaceCall, channel: string, status: string): Scan {
  const agent = agentFor(call, channel)
  if (!isConfigured(call, channel)) refuse(503, 'This platform is not set up.', { code: 'service_unavailable' })
  return insert<Scan>(call, scans, {
    workspace_id: call.workspace.id,
    owner_id: call.userId,
    channel,
    agent_id: agent.id,
    status,
    expires_at: new Date(Date.parse(call.store.now()) + SCAN_MS).toISOString(),
  })
}

function findScan(call: WorkspaceCall, id = ''): Scan {
  const scan = scans.find(call.store, id)
  if (!scan || scan.workspace_id !== call.workspace.id || scan.owner_id !== call.userId) return gone('code')
  const isOver = Date.parse(scan.expires_at) <= Date.parse(call.store.now())
  return isOver && scan.status !== 'confirmed' ? { ...scan, status: 'expired' } : scan
}

const settle = (store: OpenCall['store'], id: string, status: string) =>
  change({ store }, scans, id, { fields: () => ({ status }) })
const codeUrl = ({ store }: WorkspaceCall, { id }: Scan) => `${store.baseUrl}/practice-channels/${id}`

/** The buttons on the phone's page, and the result of each. */
const answers: Record<string, string> = {
  confirm: 'agreed',
  deny: 'denied',
  expire: 'expired',
  code: 'need_verify_code',
  taken: 'taken',
}

function answerScan({ store, params, query }: OpenCall) {
  const scan = scans.find(store, params['id'] ?? '')
  if (!scan) return gone('code')
  const answer = answers[query.get('answer') ?? '']
  if (answer) {
    settle(store, scan.id, answer)
    return new Response('Done. You can close this page.\n')
  }
  const links = Object.keys(answers).map((name) => `<li><a href="?answer=${name}">${name}</a></li>`)
  return new Response(`<!doctype html><title>Practice platform</title><ul>${links.join('')}</ul>`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  })
}

/** The status of an installation of Lark or WeCom. The QR code of WeCom appears after a moment. */
function scanStatus(call: WorkspaceCall, channel: string) {
  const scan = findScan(call, call.params['sessionId'])
  const left = Math.round((Date.parse(scan.expires_at) - Date.parse(call.store.now())) / 1000)
  const session = { qr_code_url: codeUrl(call, scan), expires_in_seconds: left, poll_interval_seconds: 1 }
  switch (scan.status) {
    case 'agreed':
      install(call, channel, scan.agent_id)
      settle(call.store, scan.id, 'confirmed')
      return { status: 'success', ...session }
    case 'confirmed':
      return { status: 'success', ...session }
    case 'creating':
      settle(call.store, scan.id, 'pending')
      return { status: 'pending', ...session }
    case 'pending':
      return { status: 'pending', ...session }
    case 'denied':
      return { status: 'error', error_reason: channel === 'lark' ? 'access_denied' : 'bind_failed' }
    case 'taken':
      return { status: 'error', error_reason: 'installation_conflict' }
    default:
      return { status: 'error', error_reason: 'expired' }
  }
}

const showLogin = (call: WorkspaceCall, scan: Scan) => ({
  id: scan.id,
  status: scan.status,
  qr_code_url: codeUrl(call, scan),
  expires_at: scan.expires_at,
})

/** The code that the phone would display. */
const VERIFY_CODE = '2468'

function pollLogin(call: WorkspaceCall) {
  const scan = findScan(call, call.params['loginId'])
  const isVerified = scan.status === 'need_verify_code' && call.body['verify_code'] === VERIFY_CODE
  if (scan.status === 'taken') {
    const other = installationsOf(call, 'weixin').find(({ agent_id }) => agent_id !== scan.agent_id)
    const holder = other && agents.find(call.store, other.agent_id)
    refuse(409, 'This Weixin account is connected already.', {
      code: 'weixin_already_connected',
      ...(holder && { agent_id: holder.id, agent_name: holder.name }),
    })
  }
  if (scan.status === 'need_verify_code' && call.body['verify_code'] && !isVerified)
    refuse(422, 'This is not the number that Weixin shows.')
  if (scan.status === 'denied') return showLogin(call, settle(call.store, scan.id, 'cancelled'))
  if (scan.status !== 'agreed' && !isVerified) return showLogin(call, scan)
  install(call, 'weixin', scan.agent_id)
  return showLogin(call, settle(call.store, scan.id, 'confirmed'))
}

const ACTIVE_MS = 30 * 86_400_000
const PAGE = 10

function listGroups(call: WorkspaceCall, agentId?: string) {
  const { store, query } = call
  const bots = installationsOf(call, 'dingtalk').filter(({ agent_id }) => !agentId || agent_id === agentId)
  const show = (held: StoredChannelInstallation) => ({
    installation_id: held.id,
    bot_name: held.bot_identity_issue ? '' : 'Practice bot',
    bot_identity_issue: held.bot_identity_issue ?? '',
  })
  const limit = Date.parse(store.now()) - ACTIVE_MS
  const wanted = query.get('installation_id')
  const wantsInactive = query.get('activity') === 'inactive'
  const counts: Record<string, number> = {}
  const found = bots
    .filter(({ id }) => !wanted || id === wanted)
    .flatMap((bot) =>
      botGroups.list(store, { parentId: bot.id }).flatMap((group) => {
        const isActive = Date.parse(group.last_active_at ?? '') > limit
        if (!isActive) counts[bot.id] = (counts[bot.id] ?? 0) + 1
        const { conversation_id, conversation_title, last_active_at = null, mention_count } = group
        const shown = { conversation_id, conversation_title, bots: [{ ...show(bot), last_active_at, mention_count }] }
        return isActive === wantsInactive ? [] : [shown]
      }),
    )
  const offset = Number(query.get('offset') ?? 0)
  const hasMore = wantsInactive && found.length > offset + PAGE
  return {
    groups: wantsInactive ? found.slice(offset, offset + PAGE) : found,
    bot_identities: Object.fromEntries(bots.map((bot) => [bot.id, show(bot)])),
    inactive_group_counts: counts,
    group_discovery_supported: true,
    ...(hasMore && { next_offset: offset + PAGE }),
  }
}

const shared = channels.flatMap((channel): Route[] => [
  forMembers(`GET ${place}/${channel}/installations`, (call) => ({
    configured: isConfigured(call, channel),
    install_supported: isConfigured(call, channel),
    scan_install_supported: channel === 'wecom',
    installations: installationsOf(call, channel),
  })),
  forMembers(`DELETE ${place}/${channel}/installations/:installationId`, (call) => disconnect(call, channel)),
])

export const channelRoutes = [
  ...shared,
  forMembers(`POST ${place}/slack/install/byo`, (call) => register(call, 'slack', ['bot_token', 'app_token'])),
  forMembers(`POST ${place}/dingtalk/install/byo`, (call) =>
    register(call, 'dingtalk', ['client_id', 'client_secret']),
  ),
  forMembers(`POST ${place}/wecom/install/byo`, (call) => register(call, 'wecom', ['bot_id', 'secret'])),
  forMembers(`POST ${place}/telegram/install`, (call) => register(call, 'telegram', ['bot_token'])),

  forMembers(`POST ${place}/lark/install/begin`, (call) => {
    const scan = beginScan(call, 'lark', 'pending')
    return { session_id: scan.id, qr_code_url: codeUrl(call, scan), expires_in_seconds: 300, poll_interval_seconds: 1 }
  }),
  forMembers(`GET ${place}/lark/install/:sessionId`, (call) => scanStatus(call, 'lark')),
  forMembers(`POST ${place}/wecom/install/begin`, (call) => {
    const { id, status } = beginScan(call, 'wecom', 'creating')
    return { session_id: id, status, poll_interval_seconds: 1 }
  }),
  forMembers(`GET ${place}/wecom/install/:sessionId`, (call) => scanStatus(call, 'wecom')),
  forMembers(`POST ${place}/weixin/logins`, (call) => showLogin(call, beginScan(call, 'weixin', 'wait'))),
  forMembers(`POST ${place}/weixin/logins/:loginId/poll`, pollLogin),
  forMembers(`DELETE ${place}/weixin/logins/:loginId`, (call) => {
    settle(call.store, findScan(call, call.params['loginId']).id, 'cancelled')
  }),
  open('GET /practice-channels/:id', answerScan),

  forMembers(`GET ${place}/dingtalk/groups`, (call) => listGroups(call)),
  forMembers('GET /api/agents/:id/dingtalk/groups', (call) => listGroups(call, call.params['id'])),
  forAdmins(`DELETE ${place}/dingtalk/installations/:installationId/groups/:conversationId`, (call) => {
    const { installationId = '', conversationId } = call.params
    const group = botGroups
      .list(call.store, { workspaceId: call.workspace.id, parentId: installationId })
      .find((held) => held.conversation_id === conversationId)
    remove(call, botGroups, group?.id ?? '', {})
  }),
]
