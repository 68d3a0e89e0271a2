/*
 * Takes an autopilot from creation to deletion, with a schedule and a webhook as its triggers.
 * Runs and webhook deliveries arise along the way, and later lines read them back, so the order
 * matters.
 */
import { type At, aText, has, includes, line } from './line.ts'

/**
 * Works only after the line that keeps 'deliveries' has passed, since it takes the first entry of
 * that answer.
 */
const delivery = ({ kept }: At) => (kept('deliveries') as unknown as { deliveries: { id: string }[] }).deliveries[0]!.id

/**
 * Several expectations depend on their place. The deliveries are listed once before the webhook is
 * called, with a total of 0, and once after it, with 1. getAutopilot expects both kinds of
 * trigger, so it comes before the schedule is deleted; that the schedule was disabled earlier
 * makes no difference. An unknown time zone such as 'Moon' is expected as an ordinary answer with
 * valid set to false, not as a failed call.
 */
export const autopilots = [
  line(
    'createAutopilot',
    ({ agent }) => [{ title: 'Morning report', assignee_type: 'agent', assignee_id: agent.id }],
    has({ title: 'Morning report', status: 'active', can_write: true }),
    'autopilot',
  ),
  line('cronPreview', () => [{ expr: 'TZ=Europe/Oslo 0 9 * * *', tz: 'UTC' }], has({ valid: true, error: null })),
  line('cronPreview', () => [{ expr: '0 9 * * *', tz: 'Moon' }], has({ valid: false, error: 'invalid_timezone' })),
  line(
    'createAutopilotTrigger',
    ({ kept }) => [kept('autopilot').id, { kind: 'schedule', cron_expression: 'TZ=UTC 0 9 * * 1-5', timezone: 'UTC' }],
    has({ kind: 'schedule', next_run_at: aText }),
    'schedule',
  ),
  line('updateAutopilotTrigger', ({ kept }) => [kept('autopilot').id, kept('schedule').id, { enabled: false }]),
  line(
    'createAutopilotTrigger',
    ({ kept }) => [kept('autopilot').id, { kind: 'webhook', label: 'Shop' }],
    has({ webhook_url: aText }),
    'webhook',
  ),
  line('rotateAutopilotTriggerWebhookToken', ({ kept }) => [kept('autopilot').id, kept('webhook').id]),
  line('updateAutopilot', ({ kept }) => [kept('autopilot').id, { execution_mode: 'run_only' }]),
  line('triggerAutopilot', ({ kept }) => [kept('autopilot').id], has({ status: 'skipped', reason_code: aText }), 'run'),
  line('listAutopilotRuns', ({ kept }) => [kept('autopilot').id], [has({ status: 'skipped', source: 'manual' })]),
  line('getAutopilotRun', ({ kept }) => [kept('autopilot').id, kept('run').id], has({ trigger_payload: null })),
  line('listAutopilotDeliveries', ({ kept }) => [kept('autopilot').id], has({ deliveries: [], total: 0 })),
  line(
    'listAutopilotDeliveries',
    async ({ api, kept }) => {
      // The address is read again because the answer kept as 'webhook' dates from before the token
      // was rotated.
      const { triggers } = await api.getAutopilot(kept('autopilot').id)
      // This request bypasses the client and sends no session token, as an outside service would.
      // Its body '{}' is the raw_body that getAutopilotDelivery expects further down.
      await fetch(triggers.find(({ kind }) => kind === 'webhook')!.webhook_url!, { method: 'POST', body: '{}' })
      return [kept('autopilot').id]
    },
    has({ total: 1 }),
    'deliveries',
  ),
  line(
    'getAutopilotDelivery',
    (at) => [at.kept('autopilot').id, delivery(at)],
    has({ raw_body: '{}', selected_headers: has({}) }),
  ),
  line(
    'replayAutopilotDelivery',
    (at) => [at.kept('autopilot').id, delivery(at)],
    has({ replayed_from_delivery_id: aText }),
  ),
  line('grantAutopilotAccess', ({ kept, me }) => [kept('autopilot').id, me.id]),
  line(
    'getAutopilot',
    ({ kept }) => [kept('autopilot').id],
    has({
      autopilot: has({ trigger_kinds: ['schedule', 'webhook'], last_run_status: 'skipped' }),
      triggers: includes({ label: 'Shop' }),
      collaborators: [has({ user_id: aText })],
    }),
  ),
  line('revokeAutopilotAccess', ({ kept, me }) => [kept('autopilot').id, me.id]),
  line('deleteAutopilotTrigger', ({ kept }) => [kept('autopilot').id, kept('schedule').id]),
  line('listAutopilots', () => [], has({ total: 1, autopilots: includes({ title: 'Morning report' }) })),
  line('deleteAutopilot', ({ kept }) => [kept('autopilot').id]),
]
