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

const noPage = { items: [], total: 0, page: 1, page_size: 20 }

const services: Service[] = [
  { name: 'Telegram', refused: ['POST /api/telegram/binding/redeem'] },
  { name: 'DingTalk', refused: ['POST /api/dingtalk/binding/redeem'] },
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
