import { QODER_REGIONS } from '@quorvel/core/api/endpoints/qoder.ts'
import { expect } from 'vitest'
import { z } from 'zod'
import { type At, aText, has, includes, line, refused } from './line.ts'

const ws = ({ workspace }: At): [string] => [workspace.id]
const here = ({ workspace }: At): [string, string] => [workspace.id, 'x']
const forAgent = ({ workspace, agent }: At): [string, string] => [workspace.id, agent.id]
const machine = ({ runtime }: At): [string] => [runtime.id]
const thread = ({ kept }: At): string => kept('threads').data?.[0]?.id ?? ''
const none = has({ configured: false, installations: [] })
const ownHost = { provider: 'forgejo', instance_url: 'https://code.example', access_token: 't' }
const onGitHub = async ({ api, workspace }: At): Promise<[string, string]> => [
  workspace.id,
  (await api.listGitHubInstallations(workspace.id)).installations[0]?.id ?? '',
]
const onOwnHost = async ({ api, workspace }: At): Promise<[string, string]> => [
  workspace.id,
  (await api.listVCSConnections(workspace.id)).connections[0]?.id ?? '',
]
const connection = {
  name: 'Q',
  baseUrl: QODER_REGIONS.global,
  environmentId: 'env-large',
  qoderToken: 'pt-1',
  maxConcurrency: 1,
  runTimeoutMinutes: 5,
}

/** The services of others. This server plays those that run agents. Of the rest it says that nothing is connected, and connects nothing. */
export const outside = [
  line('listSlackInstallations', ws, none),
  line('listDingTalkInstallations', ws, none),
  line('listLarkInstallations', ws, none),
  line('listTelegramInstallations', ws, none),
  line('listWecomInstallations', ws, none),
  line('listWeixinInstallations', ws, none),
  line('listDingTalkGroups', ws, has({ groups: [] })),
  line('listAgentDingTalkGroups', ({ agent }) => [agent.id], has({ groups: [] })),
  refused('registerDingTalkBYO', (at) => [...forAgent(at), { client_id: 'i', client_secret: 's' }]),
  refused('registerWecomBYO', (at) => [...forAgent(at), { bot_id: 'i', secret: 's' }]),
  refused('registerSlackBYO', (at) => [...forAgent(at), { bot_token: 't', app_token: 't' }]),
  refused('registerTelegramBot', (at) => [...forAgent(at), { bot_token: 't' }]),
  refused('beginLarkInstall', (at) => [...forAgent(at), 'lark']),
  refused('getLarkInstallStatus', here),
  refused('beginWecomInstall', (at) => [...forAgent(at), 'key']),
  refused('getWecomInstallStatus', here),
  refused('beginWeixinLogin', forAgent),
  refused('pollWeixinLogin', here),
  refused('cancelWeixinLogin', here),
  refused('deleteDingTalkInstallation', here),
  refused('deleteLarkInstallation', here),
  refused('deleteSlackInstallation', here),
  refused('deleteTelegramInstallation', here),
  refused('deleteWecomInstallation', here),
  refused('deleteWeixinInstallation', here),
  refused('forgetDingTalkGroup', (at) => [...here(at), 'x']),
  refused('redeemDingTalkBindingToken', () => ['token']),
  refused('redeemTelegramBindingToken', () => ['token']),
  line('unbindDingTalk', () => [], has({ name: 'Mira Halvorsen' })),

  line('getGitHubConnectURL', ws, has({ configured: true, connection_id: aText })),
  line(
    'listGitHubInstallations',
    async (at) => {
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
