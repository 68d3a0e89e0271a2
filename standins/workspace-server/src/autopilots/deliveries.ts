/*
 * Turns a webhook request into a stored delivery and, if nothing stands in the way, into an
 * autopilot run. A token leads to its trigger through triggerOf. With that trigger, receive looks
 * for a repeated key, asks whether trigger, autopilot and event filters permit a start, calls
 * start and stores the outcome next to the raw request. These steps share one store.commit,
 * because the delivery records what became of the run. showDelivery converts the stored record
 * into the form that clients read.
 */
import { randomBytes } from 'node:crypto'
import type { AutopilotDelivery, PayloadConditionFailure } from '@quorvel/core/api/endpoints/autopilots.ts'
import { onBehalfOf } from '../engine/background.ts'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { autopilotNews, autopilots, type StoredTrigger, triggers } from './autopilots.ts'
import { refusal } from './event-filters.ts'
import { start } from './start.ts'

/** A request that a webhook received, and its result. */
export interface StoredDelivery extends Stored {
  workspace_id: string
  /**
   * The autopilot that the trigger belongs to; clients see it as autopilot_id.
   */
  parent_id: string
  trigger_id: string
  status: 'dispatched' | 'ignored' | 'failed' | 'queued' | 'rejected'
  provider: string
  event: string
  reason_code?: string
  error?: string
  content_type?: string
  replayed_from_delivery_id?: string
  payload_condition_failure?: PayloadConditionFailure
  /** Defaults to "missing", because this server has no secret for checking signatures. */
  signature_status?: string
  attempt_count?: number
  available_at?: string
  /** A second request with the same key is ignored. */
  dedupe_key?: string
  dedupe_source?: string
  raw_body: string
  selected_headers: Record<string, string>
  /**
   * receive stores 202 for ignored and failed deliveries too, so look at status to tell outcomes
   * apart.
   */
  response_status: number
  response_body: string
}
export const deliveries = records<StoredDelivery>('autopilot_delivery', 'delivery')

/** Without `whole`, omits the bodies of request and response, as lists don't show them. */
export function showDelivery(delivery: StoredDelivery, whole: boolean): AutopilotDelivery {
  const { parent_id, created_at } = delivery
  // The order matters. Defaults stand before the spread, so that a stored value replaces them; the
  // fields after it are derived and win over the record. A delivery stored without an error thus
  // shows null instead of lacking the field.
  const shown = {
    dedupe_key: null,
    dedupe_source: null,
    reason_code: null,
    error: null,
    content_type: null,
    replayed_from_delivery_id: null,
    signature_status: 'missing',
    available_at: created_at,
    attempt_count: 1,
    ...without(delivery, 'workspace_id', 'parent_id', 'trigger_id', 'revision', 'updated_at'),
    autopilot_id: parent_id,
    received_at: created_at,
    last_attempt_at: created_at,
    dispatch_attempts: delivery.status === 'dispatched' ? 1 : 0,
  }
  return whole ? shown : (without(shown, 'raw_body', 'selected_headers', 'response_body') as AutopilotDelivery)
}

/**
 * 24 bytes become 32 base64url characters without padding, so the token fits into a URL without
 * escaping.
 */
export const newWebhookToken = (): string => randomBytes(24).toString('base64url')

export const triggerOf = (store: Store, token: string): StoredTrigger | undefined =>
  triggers.list(store).find(({ webhook_token }) => webhook_token !== undefined && webhook_token === token)

interface Received {
  body: string
  headers: Record<string, string>
  replayOf?: string
  /** Identifies the request, so that a repeated one is detected. */
  key?: string | undefined
}

const dedupedBy = 'Idempotency-Key'

/**
 * A header wins over the payload, and the payload's event wins over its type. Header names must be
 * in lower case, as the pattern is case-sensitive. Without a matching header, {"event": 5, "type":
 * "ping"} gives "ping", because values that aren't strings are passed over.
 */
const eventIn = (headers: Record<string, string>, payload: unknown): string => {
  const named = Object.entries(headers).find(([name]) => /^x-(\w+-)?event(-key)?$/.test(name))?.[1]
  // Valid JSON can also be null, and destructuring null would throw, so an empty object takes its
  // place.
  const { event, type } = (typeof payload === 'object' && payload ? payload : {}) as Record<string, unknown>
  return named ?? [event, type].find((value) => typeof value === 'string') ?? ''
}

/** Starts the autopilot, or records why it was not started. */
export function receive(
  store: Store,
  trigger: StoredTrigger,
  { body, headers, replayOf, key }: Received,
): StoredDelivery {
  return store.commit(() => {
    // The search covers the whole autopilot, so the same key sent to two of its triggers counts as
    // one request.
    const earlier =
      key && deliveries.list(store, { parentId: trigger.parent_id }).find(({ dedupe_key }) => dedupe_key === key)
    // The caller gets the first delivery with its original response, and no second run starts.
    if (earlier) return earlier
    const autopilot = autopilots.find(store, trigger.parent_id)
    const call = autopilot && onBehalfOf(store, autopilot.workspace_id, autopilot.owner_id)
    // A body that isn't JSON stays plain text. Filters then find no values at their paths, but the
    // run still gets the text.
    let eventPayload: unknown = body
    try {
      eventPayload = JSON.parse(body)
    } catch {}
    const event = eventIn(headers, eventPayload)
    const contentType = headers['content-type'] ?? ''
    // The first reason wins, so filters aren't consulted for a disabled trigger or an inactive
    // autopilot. An autopilot that no longer exists is reported as autopilot_archived.
    const refused = !trigger.enabled
      ? { code: 'trigger_disabled' }
      : autopilot?.status !== 'active'
        ? { code: `autopilot_${autopilot?.status ?? 'archived'}` }
        : refusal(trigger.event_filters ?? [], event, eventPayload)
    const run =
      !refused && call && autopilot
        ? start(call, autopilot, 'webhook', { event, eventPayload, request: { receivedAt: store.now(), contentType } })
        : undefined
    // A run that start skipped still gives "accepted" and its id here, while the delivery's status
    // below becomes "failed".
    const answer = refused ? { status: 'ignored', reason: refused.code } : { status: 'accepted', run_id: run?.id }
    const news = autopilot && (() => autopilotNews(autopilot))
    // Optional fields are spread in conditionally, so they are absent rather than undefined, which
    // would override the null defaults of showDelivery. The provider is the middle part of a
    // header name: x-shop-event gives "shop", and a plain x-event gives none.
    return insert<StoredDelivery>(
      call ?? { store },
      deliveries,
      {
        workspace_id: trigger.workspace_id,
        parent_id: trigger.parent_id,
        trigger_id: trigger.id,
        status: refused ? 'ignored' : run?.status === 'skipped' ? 'failed' : 'dispatched',
        provider:
          /^x-(\w+)-event/.exec(Object.keys(headers).find((name) => /^x-\w+-event/.test(name)) ?? '')?.[1] ?? '',
        event,
        ...(refused && { reason_code: refused.code }),
        ...(refused?.failure && { payload_condition_failure: refused.failure }),
        ...(run?.failure_reason && { error: run.failure_reason }),
        ...(contentType && { content_type: contentType }),
        ...(replayOf && { replayed_from_delivery_id: replayOf }),
        ...(key && { dedupe_key: key, dedupe_source: dedupedBy }),
        raw_body: body,
        selected_headers: headers,
        response_status: 202,
        response_body: JSON.stringify(answer),
      },
      news,
    )
  })
}
