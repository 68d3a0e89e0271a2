import { refuse } from '../engine/refusal.ts'
import { forMembers, signedIn } from '../engine/routes.ts'

/**
 * What other companies' services would answer. This server knows none of them: it says truthfully that nothing is connected, and
 * refuses to connect anything with a sentence that a person can read.
 */
interface Service {
  name: string
  /** Answered as they are: nothing is there. */
  empty?: Record<string, unknown>
  refused?: string[]
}

const place = '/api/workspaces/:workspaceId'
const notConnected = { configured: false, install_supported: false, installations: [] }

const channel = (name: string, key: string, more: string[]): Service => ({
  name,
  empty: { [`GET ${place}/${key}/installations`]: notConnected },
  refused: [
    `DELETE ${place}/${key}/installations/:installationId`,
    ...more.map((line) => line.replace('~', `${place}/${key}`)),
  ],
})

const noGroups = { groups: [], bot_identities: {}, inactive_group_counts: {}, group_discovery_supported: false }
const noPage = { items: [], total: 0, page: 1, page_size: 20 }

const services: Service[] = [
  channel('Slack', 'slack', ['POST ~/install/byo']),
  channel('Lark', 'lark', ['POST ~/install/begin', 'GET ~/install/:sessionId']),
  channel('Telegram', 'telegram', ['POST ~/install', 'POST /api/telegram/binding/redeem']),
  channel('WeCom', 'wecom', ['POST ~/install/byo', 'POST ~/install/begin', 'GET ~/install/:sessionId']),
  channel('Weixin', 'weixin', ['POST ~/logins', 'POST ~/logins/:loginId/poll', 'DELETE ~/logins/:loginId']),
  channel('DingTalk', 'dingtalk', [
    'POST ~/install/byo',
    'DELETE ~/installations/:installationId/groups/:conversationId',
    'POST /api/dingtalk/binding/redeem',
  ]),
  {
    name: 'DingTalk',
    empty: { [`GET ${place}/dingtalk/groups`]: noGroups, 'GET /api/agents/:id/dingtalk/groups': noGroups },
  },
  {
    name: 'Billing',
    empty: {
      'GET /api/cloud-billing/transactions': noPage,
      'GET /api/cloud-billing/batches': noPage,
      'GET /api/cloud-billing/topups': noPage,
    },
    refused: ['POST /api/cloud-billing/checkout-sessions'],
  },
]

const unavailable = (name: string) => () =>
  refuse(503, `${name} cannot be reached from this server.`, { code: 'service_unavailable' })

export const outsideServiceRoutes = [
  ...services.flatMap(({ name, empty = {}, refused = [] }) => [
    ...Object.entries(empty).map(([line, answer]) => forMembers(line, () => answer)),
    ...refused.map((line) =>
      line.includes('/binding/') ? signedIn(line, unavailable(name)) : forMembers(line, unavailable(name)),
    ),
  ]),
  signedIn('POST /api/me/oidc/start', unavailable('The company’s sign-in')),
]
