/*
 * Checks the calls that involve services outside the workspace: chat platforms, code hosts, agent
 * services, cloud runtimes and the theme store. Small helpers build the arguments, mostly a
 * workspace id plus the id of something an earlier line created. Those ids come from stored
 * responses or, where none was stored, from a fresh list call. Most groups connect, list and then
 * disconnect, so their lines have to stay in order. Lines made with `refused` expect an
 * `ApiError`, with status 503 unless they give another.
 */
import { QODER_REGIONS } from '@quorvel/core/api/endpoints/qoder.ts'
import { expect } from 'vitest'
import { z } from 'zod'
import { type At, aText, has, includes, line, refused } from './line.ts'

/**
 * Returns the arguments as a tuple, so it can serve directly as a line's argument function or be
 * spread before further arguments.
 */
const ws = ({ workspace }: At): [string] => [workspace.id]
/**
 * Pairs the real workspace with an id that no line creates, for calls that must answer 404.
 */
const here = ({ workspace }: At): [string, string] => [workspace.id, 'x']
const forAgent = ({ workspace, agent }: At): [string, string] => [workspace.id, agent.id]
const machine = ({ runtime }: At): [string] => [runtime.id]
/**
 * Takes the first session from the response stored as `threads`, so `listCodexSessions` has to run
 * before. An empty list gives the fallback instead of throwing here.
 */
const thread = ({ kept }: At): string => kept('threads').data?.[0]?.id ?? ''
/**
 * Used both for registration responses and for entries in installation lists, so a new bot must be
 * active in both.
 */
const bot = has({ id: aText, status: 'active' })
/**
 * Takes the name first and returns the argument function. `kept` is therefore read when the line
 * runs, not while the table is being built and nothing has been stored yet.
 */
const installed =
  (name: string) =>
  ({ workspace, kept }: At): [string, string] => [workspace.id, kept(name).id]
/**
 * Works like `installed`, but reads `session_id`, which is how an installation that is still in
 * progress is identified.
 */
const session =
  (name: string) =>
  ({ workspace, kept }: At): [string, string] => [workspace.id, kept(name).session_id ?? '']
/** Simulates that the user confirms a QR code on the phone. */
const scanned = (name: string) => async (at: At) => {
  const [workspaceId, id] = session(name)(at)
  // Must finish before the status call, which expects `success`. The other scan installation skips
  // this step and so stays `pending`. `fetch` doesn't reject on an HTTP error status, so a failed
  // confirmation shows up only as a wrong status in the line itself.
  await fetch(`${at.store.baseUrl}/practice-channels/${id}?answer=confirm`)
  // The same pair goes on to the status call, so it asks about the session that was just
  // confirmed.
  return [workspaceId, id] as [string, string]
}
/**
 * A login is identified by the `id` of its response, not by a `session_id` as in `session`.
 * Polling and cancelling both use it.
 */
const login = ({ workspace, kept }: At): [string, string] => [workspace.id, kept('login').id]
/**
 * The installation results from a confirmed scan, and the scan's response holds a session rather
 * than this id. The list is therefore read just before the deletion, when it has one entry.
 */
const onlyId = async ({ api, workspace }: At, list: 'listLarkInstallations') =>
  (await api[list](workspace.id)).installations[0]?.id ?? ''
/**
 * The accepted call uses this as it is. The refused one replaces only the access token, so the
 * token alone accounts for the 422.
 */
const ownHost = { provider: 'forgejo', instance_url: 'https://code.example', access_token: 't' }
/**
 * Looks up the id on each call, because the installation comes from visiting a URL and not from a
 * stored response. The line that lists repositories asks for page 3 with 100 per page and expects
 * 50: two full pages and a half, 250 in all.
 */
const onGitHub = async ({ api, workspace }: At): Promise<[string, string]> => [
  workspace.id,
  (await api.listGitHubInstallations(workspace.id)).installations[0]?.id ?? '',
]
/**
 * Rotating the webhook and deleting the connection both act on the first connection, so
 * `connectVCS` must have succeeded before them.
 */
const onOwnHost = async ({ api, workspace }: At): Promise<[string, string]> => [
  workspace.id,
  (await api.listVCSConnections(workspace.id)).connections[0]?.id ?? '',
]
/**
 * The base settings for checking, saving and resuming; lines that need something else spread this
 * and replace single fields. `environmentId` is one that `listQoderEnvironments` returns for the
 * same region. The second save adds a token for a repository and expects its address back in lower
 * case without `.git`: `Acme/Tiles.git` becomes `acme/tiles`.
 */
const connection = {
  name: 'Q',
  baseUrl: QODER_REGIONS.global,
  environmentId: 'env-large',
  qoderToken: 'pt-1',
  maxConcurrency: 1,
  runTimeoutMinutes: 5,
}

/**
 * External services. This server simulates chat platforms and services that run agents, and reports all others as
 * not connected.
 */
export const outside = [
  line('registerSlackBYO', (at) => [...forAgent(at), { bot_token: 't', app_token: 't' }], bot, 'slack'),
  line('listSlackInstallations', ws, has({ configured: true, installations: [has({ team_id: aText })] })),
  line('deleteSlackInstallation', installed('slack')),
  line('registerDingTalkBYO', (at) => [...forAgent(at), { client_id: 'i', client_secret: 's' }], bot, 'dingtalk'),
  line('listDingTalkInstallations', ws, has({ installations: [bot] })),
  line('listDingTalkGroups', ws, has({ groups: [], bot_identities: has({}) })),
  line('listAgentDingTalkGroups', ({ agent }) => [agent.id], has({ groups: [] })),
  refused('forgetDingTalkGroup', (at) => [...here(at), 'x'], 404),
  line('deleteDingTalkInstallation', installed('dingtalk')),
  refused(
    'registerWecomBYO',
    (at) => [...forAgent(at), { bot_id: 'i', secret: 'practice:wecom_install_rejected' }],
    422,
  ),
  line('registerWecomBYO', (at) => [...forAgent(at), { bot_id: 'i', secret: 's', bot_name: 'Relay' }], bot, 'wecom'),
  line(
    'listWecomInstallations',
    ws,
    has({ scan_install_supported: true, installations: [has({ bot_name: 'Relay' })] }),
  ),
  line('deleteWecomInstallation', installed('wecom')),
  line('registerTelegramBot', (at) => [...forAgent(at), { bot_token: 't' }], bot, 'telegram'),
  line('listTelegramInstallations', ws, has({ installations: [has({ bot_username: aText })] })),
  line('deleteTelegramInstallation', installed('telegram')),

  line('beginLarkInstall', (at) => [...forAgent(at), 'lark'], has({ qr_code_url: aText }), 'lark-code'),
  line('getLarkInstallStatus', scanned('lark-code'), has({ status: 'success' })),
  line('listLarkInstallations', ws, has({ installations: [bot] }), 'lark'),
  line('deleteLarkInstallation', async (at) => [at.workspace.id, await onlyId(at, 'listLarkInstallations')]),
  line('beginWecomInstall', (at) => [...forAgent(at), 'key'], has({ status: 'creating' }), 'wecom-code'),
  line('getWecomInstallStatus', session('wecom-code'), has({ status: 'pending', qr_code_url: aText })),
  line('beginWeixinLogin', forAgent, has({ status: 'wait' }), 'login'),
  line('pollWeixinLogin', login, has({ status: 'wait' })),
  line('cancelWeixinLogin', login),
  line('listWeixinInstallations', ws, has({ installations: [] })),
  refused('deleteWeixinInstallation', here, 404),
  refused('redeemDingTalkBindingToken', () => ['token']),
  refused('redeemTelegramBindingToken', () => ['token']),
  line('unbindDingTalk', () => [], has({ name: 'Mira Halvorsen' })),

  line('getGitHubConnectURL', ws, has({ configured: true, connection_id: aText })),
  line(
    'listGitHubInstallations',
    async (at) => {
      // Opening the connect URL is what creates the simulated installation, so it has to be
      // awaited before the list is requested. The lines for repositories and deletion rely on it
      // too.
      await fetch((await at.api.getGitHubConnectURL(at.workspace.id)).url)
      return ws(at)
    },
    has({ configured: true, can_manage: true, installations: [has({ account_login: aText })] }),
  ),
  line(
    'listGitHubInstallationRepositories',
    async (at) => [...(await onGitHub(at)), { page: 3, per_page: 100 }],
    has({ repositories: expect.objectContaining({ length: 50 }) }),
  ),
  line('deleteGitHubInstallation', onGitHub),
  refused('connectVCS', (at) => [...ws(at), { ...ownHost, access_token: 'practice:refuse' }], 422),
  line('connectVCS', (at) => [...ws(at), ownHost], has({ webhook_url: aText, webhook_secret: aText })),
  line('listVCSConnections', ws, has({ connections: [has({ provider: 'forgejo' })] })),
  line('rotateVCSWebhook', onOwnHost, has({ webhook_secret: aText })),
  line('deleteVCSConnection', onOwnHost),
  line('listIssuePullRequests', ({ issue }) => [issue.id], has({ pull_requests: [] })),
  line('getPullRequestSummaries', () => [], {}),
  line(
    'setIssuePRAutoComplete',
    ({ issue }) => [issue.id, true],
    has({ auto_complete: has({ issue_disabled: true }) }),
  ),
  refused('linkIssuePullRequest', ({ issue }) => [issue.id, { url: 'https://code.example/1' }], 404),
  refused('unlinkIssuePullRequest', ({ issue }) => [issue.id, 'x'], 404),

  line('getQoderConnection', ws, has({ configured: false, available: true })),
  line('listQoderAgents', ws, []),
  refused('listQoderEnvironments', (at) => [...ws(at), 'pt-cn-1', QODER_REGIONS.global], 422),
  line('listQoderEnvironments', (at) => [...ws(at), 'pt-1', QODER_REGIONS.global], includes({ id: 'env-large' })),
  line('checkQoderConnection', (at) => [...ws(at), connection]),
  line('saveQoderConnection', (at) => [...ws(at), connection], has({ configured: true, hasToken: true })),
  line(
    'saveQoderConnection',
    (at) => [...ws(at), { ...connection, qoderToken: '', githubTokens: { 'https://github.com/Acme/Tiles.git': 't' } }],
    has({ repositories: ['https://github.com/acme/tiles'] }),
  ),
  line('listQoderAgents', ws, includes({ id: 'qa-builder' })),
  line('stopQoderConnection', ws, has({ enabled: false })),
  line('resumeQoderConnection', (at) => [...ws(at), { ...connection, qoderToken: '' }], has({ enabled: true })),
  refused('disconnectQoderConnection', (at) => [...ws(at), ['gone']], 409),
  line('disconnectQoderConnection', (at) => [...ws(at), []], has({ configured: false })),

  line('listCloudRuntimeNodes', () => [], []),
  line('listCloudBillingTransactions', () => [], has({ items: [] })),
  line('listCloudBillingBatches', () => [], has({ items: [] })),
  line('listCloudBillingTopups', () => [], has({ items: [] })),
  line(
    'createCloudRuntimeNode',
    () => [{ instance_type: 'small', disk_size_gb: 10 }],
    has({ status: 'launching' }),
    'node',
  ),
  line('deleteCloudRuntimeNode', ({ kept }) => [kept('node').instance_id ?? '']),
  refused('createCloudBillingCheckoutSession', () => [{}]),

  line('listCodexSessionBindings', machine, []),
  line('listCodexSessions', machine, has({ nextCursor: '5' }), 'threads'),
  line('setCodexSessionBinding', (at) => [...machine(at), thread(at), true]),
  line('listCodexSessionBindings', machine, [has({ thread_id: expect.any(String) })]),
  line('controlCodexSession', (at) => [...machine(at), { action: 'send', thread_id: thread(at), message: 'Go on' }]),
  line('getCodexSession', (at) => [...machine(at), thread(at)], has({ activeTurnId: expect.any(String) })),
  refused('setCodexSessionBinding', (at) => [...machine(at), 'x', true], 404),
  line('requestCodexSession', (at) => [...machine(at), { action: 'list' }, z.unknown()], has({ nextCursor: '5' })),

  line('listStoreThemes', () => [], expect.arrayContaining([has({ id: 'tideline', modes: ['light', 'dark'] })])),
  line('getStoreThemePackage', () => ['tideline'], expect.any(Uint8Array)),
  line('getStoreThemeScreenshot', () => ['tideline', 'light'], expect.any(Blob)),
]
