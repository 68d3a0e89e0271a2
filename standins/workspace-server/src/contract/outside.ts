import { expect } from 'vitest'
import { z } from 'zod'
import { type At, has, line, refused } from './line.ts'

const ws = ({ workspace }: At): [string] => [workspace.id]
const here = ({ workspace }: At): [string, string] => [workspace.id, 'x']
const forAgent = ({ workspace, agent }: At): [string, string] => [workspace.id, agent.id]
const machine = ({ runtime }: At): [string] => [runtime.id]
const none = has({ configured: false, installations: [] })
const connection = {
  name: 'Q',
  baseUrl: 'https://q.example',
  environmentId: 'e',
  qoderToken: 't',
  maxConcurrency: 1,
  runTimeoutMinutes: 5,
}

/** The services of others. This server knows none of them: it says that nothing is connected, and connects nothing. */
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

  line('listGitHubInstallations', ws, has({ installations: [] })),
  line('listGitHubInstallationRepositories', here, has({ repositories: [] })),
  line('getGitHubConnectURL', ws, has({ configured: false })),
  line('listVCSConnections', ws, has({ connections: [] })),
  refused('deleteGitHubInstallation', here),
  refused('connectVCS', (at) => [
    ...ws(at),
    { provider: 'forge', instance_url: 'https://code.example', access_token: 't' },
  ]),
  refused('rotateVCSWebhook', here),
  refused('deleteVCSConnection', here),
  line('listIssuePullRequests', ({ issue }) => [issue.id], has({ pull_requests: [] })),
  line('getPullRequestSummaries', () => [], {}),
  line(
    'setIssuePRAutoComplete',
    ({ issue }) => [issue.id, true],
    has({ auto_complete: has({ issue_disabled: true }) }),
  ),
  refused('linkIssuePullRequest', ({ issue }) => [issue.id, { url: 'https://code.example/1' }], 404),
  refused('unlinkIssuePullRequest', ({ issue }) => [issue.id, 'x'], 404),

  line('getQoderConnection', ws, has({ configured: false, available: false })),
  line('listQoderAgents', ws, []),
  refused('saveQoderConnection', (at) => [...ws(at), connection]),
  refused('checkQoderConnection', (at) => [...ws(at), connection]),
  refused('resumeQoderConnection', (at) => [...ws(at), connection]),
  refused('stopQoderConnection', ws),
  refused('disconnectQoderConnection', (at) => [...ws(at), []]),
  refused('listQoderEnvironments', (at) => [...ws(at), '', 'https://q.example']),

  line('listCloudRuntimeNodes', () => [], []),
  line('listCloudBillingTransactions', () => [], has({ items: [] })),
  line('listCloudBillingBatches', () => [], has({ items: [] })),
  line('listCloudBillingTopups', () => [], has({ items: [] })),
  refused('createCloudRuntimeNode', () => [{ instance_type: 'small', disk_size_gb: 10 }]),
  refused('deleteCloudRuntimeNode', () => ['x']),
  refused('createCloudBillingCheckoutSession', () => [{}]),

  line('listCodexSessionBindings', machine, []),
  refused('setCodexSessionBinding', (at) => [...machine(at), 'x', true]),
  refused('requestCodexSession', (at) => [...machine(at), { action: 'list' }, z.unknown()]),
  refused('listCodexSessions', machine),
  refused('getCodexSession', (at) => [...machine(at), 'x']),
  refused('controlCodexSession', (at) => [...machine(at), { action: 'send', thread_id: 'x', message: 'Go on' }]),

  line('listStoreThemes', () => [], expect.arrayContaining([has({ id: 'tideline', modes: ['light', 'dark'] })])),
  line('getStoreThemePackage', () => ['tideline'], expect.any(Uint8Array)),
  line('getStoreThemeScreenshot', () => ['tideline', 'light'], expect.any(Blob)),
]
