import { refuse } from '../engine/refusal.ts'
import { forMembers, signedIn } from '../engine/routes.ts'

/**
 * Endpoints of external services that this server doesn't have. Lists are empty, and attempts to connect a service
 * are rejected with an error message for the user.
 */
interface Service {
  name: string
  /** Responses by path. */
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
