/*
 * Decides whether a webhook event may start an autopilot. refusal picks the filters that name the
 * event and its action, then tests their conditions with holds, which reads the payload through
 * valuesAt. Filters are alternatives, so one that fits is enough, but within a filter all
 * conditions must hold.
 */
import type {
  PayloadConditionFailure,
  WebhookEventFilter,
  WebhookFilterCondition,
} from '@quorvel/core/api/endpoints/autopilots.ts'

/** Returns the values at a dotted path. For arrays on the way, includes those of every element. */
export function valuesAt(payload: unknown, path: string): unknown[] {
  // With {"items": [{"id": 1}, {"id": 2}]}, the path items.id gives 1 and 2, because a key that
  // isn't a number is looked up in each element. The path items.1.id gives just 2, as a number
  // picks one element.
  let found = [payload]
  for (const key of path.split('.'))
    found = found
      .flatMap((value) => (Array.isArray(value) && !/^\d+$/.test(key) ? (value as unknown[]) : [value]))
      .flatMap((value) =>
        typeof value === 'object' && value !== null && Object.hasOwn(value, key)
          ? [(value as Record<string, unknown>)[key]]
          : [],
      )
  // An array at the end of the path is opened as well, so an empty one yields no values and
  // doesn't count as existing.
  return found.flatMap((value) => (Array.isArray(value) ? (value as unknown[]) : [value]))
}

const compare: Record<string, (actual: unknown, wanted: unknown) => boolean> = {
  // Strict, so the number 5 doesn't equal the text "5".
  eq: (actual, wanted) => actual === wanted,
  contains: (actual, wanted) => String(actual).includes(String(wanted)),
  // Text that isn't a number becomes NaN, which makes this and the next three comparisons false.
  gt: (actual, wanted) => Number(actual) > Number(wanted),
  gte: (actual, wanted) => Number(actual) >= Number(wanted),
  lt: (actual, wanted) => Number(actual) < Number(wanted),
  lte: (actual, wanted) => Number(actual) <= Number(wanted),
}

function holds({ path, op, value, values = [], ignore_case }: WebhookFilterCondition, payload: unknown): boolean {
  const fold = (one: unknown) => (ignore_case && typeof one === 'string' ? one.toLowerCase() : one)
  const actual = valuesAt(payload, path).map((one) => fold(one))
  if (op === 'exists') return actual.length > 0
  // Holds if none of the values is equal, hence also if the path leads nowhere.
  if (op === 'neq') return !actual.includes(fold(value))
  if (op === 'in') return values.some((wanted) => actual.includes(fold(wanted)))
  // One fitting value is enough.
  return actual.some((one) => compare[op]?.(one, fold(value)) ?? false)
}

const most = 20

/** Returns why a delivery starts nothing, or undefined if it does. Without filters, every event is accepted. */
export function refusal(
  filters: readonly WebhookEventFilter[],
  event: string,
  payload: unknown,
): { code: string; failure?: PayloadConditionFailure } | undefined {
  if (filters.length === 0) return undefined
  const [action] = valuesAt(payload, 'action')
  const meant = filters.filter(
    (filter) => filter.event === event && (!filter.actions?.length || filter.actions.includes(String(action))),
  )
  if (meant.length === 0) return { code: 'event_filtered' }
  // Holds the first broken condition of each filter, or undefined for a filter whose conditions
  // all hold or that has none.
  const failed = meant.map((filter) => filter.conditions?.find((condition) => !holds(condition, payload)))
  // If every filter fails, the reported condition is that of the first one.
  const condition = failed[0]
  if (failed.includes(undefined) || !condition) return undefined
  const actual = valuesAt(payload, condition.path).map((value) =>
    typeof value === 'string' ? value : JSON.stringify(value),
  )
  return {
    code: 'payload_filtered',
    failure: {
      condition,
      actual_values: actual.slice(0, most),
      missing: actual.length === 0,
      truncated: actual.length > most,
    },
  }
}
