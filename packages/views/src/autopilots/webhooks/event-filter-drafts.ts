/*
 * Converts webhook event filters between their saved form and the text drafts that an editor
 * changes. `draftsFromEventFilters` gives each rule and condition a key, and
 * `resolveEventFilterDrafts` trims and parses the drafts, reporting errors under those keys. A
 * faulty condition is left out of the resolved filters, so they are complete only while `valid` is
 * true. `serializeEventFilters` gives a text by which two lists can be compared.
 */
import type { WebhookEventFilter, WebhookFilterCondition } from '@quorvel/core/api/endpoints/autopilots.ts'
import { conditionValueToText, parseConditionValue, splitConditionValues } from './condition-text.ts'

/** The operators that the server supports, in menu order. */
export const CONDITION_OPS = ['eq', 'neq', 'in', 'contains', 'exists', 'gt', 'gte', 'lt', 'lte'] as const

export const MAX_PATH_LENGTH = 256
export const MAX_VALUES = 100
export const MAX_CONDITIONS = 20

export interface ConditionDraft {
  key: string
  path: string
  /** One of `CONDITION_OPS`, or an unknown one from a newer server. */
  op: string
  /** The value to compare with, as text. For the operator "in", it is the whole list. */
  value: string
  ignoreCase: boolean
}

export interface EventFilterDraft {
  key: string
  event: string
  /** The names of the actions, separated by commas. */
  actions: string
  conditions: readonly ConditionDraft[]
}

/**
 * One counter serves rules and conditions in all editors, so a key such as "c7" never recurs while
 * the module is loaded. React keys and the error maps depend on that.
 */
let lastKey = 0
const draftKey = (prefix: string): string => `${prefix}${(lastKey += 1)}`

export const newConditionDraft = (): ConditionDraft => ({
  key: draftKey('c'),
  path: '',
  op: CONDITION_OPS[0],
  value: '',
  ignoreCase: false,
})
export const newRuleDraft = (): EventFilterDraft => ({ key: draftKey('r'), event: '', actions: '', conditions: [] })

export type PathError = 'path_required' | 'path_invalid'
export type ValueError = 'value_required' | 'values_too_many'

/**
 * An operator that isn't in `CONDITION_OPS` counts as needing a value.
 */
const needsValue = (op: string): boolean => op !== 'exists'

export function conditionErrors({ path: typedPath, op, value }: ConditionDraft): {
  path?: PathError
  value?: ValueError
} {
  const path = typedPath.trim()
  // Splitting "a..b" gives an empty part, which makes the path invalid. Splitting "" does too, so
  // the result checks for an empty path first. `Array.from` counts code points, so an emoji counts
  // as one character rather than two.
  const isBroken = path.split('.').includes('') || Array.from(path).length > MAX_PATH_LENGTH
  // Only "in" can exceed `MAX_VALUES`, as other operators count 0 or 1. For "in", the text " , "
  // has no items and counts as empty.
  const count = op === 'in' ? splitConditionValues(value).length : value.trim() === '' ? 0 : 1
  return {
    ...(path === '' ? { path: 'path_required' } : isBroken && { path: 'path_invalid' }),
    ...(needsValue(op) &&
      (count === 0 ? { value: 'value_required' } : count > MAX_VALUES && { value: 'values_too_many' })),
  }
}

export function buildCondition(draft: ConditionDraft): WebhookFilterCondition | undefined {
  if (Object.keys(conditionErrors(draft)).length > 0) return undefined
  const { path: typedPath, op, value: text, ignoreCase } = draft
  const path = typedPath.trim()
  // Text and case setting left over from an earlier operator are dropped here.
  if (!needsValue(op)) return { path, op }
  const ignoring = ignoreCase && { ignore_case: true }
  // Splits before parsing, so that quotes still tell text from numbers: `1, "1", x` becomes 1, "1"
  // and "x".
  if (op === 'in') return { path, op, values: splitConditionValues(text).map(parseConditionValue), ...ignoring }
  const typed = parseConditionValue(text)
  // "contains" sends text even if the input looks like another type: 42 stays "42", whereas "eq"
  // sends the number.
  return { path, op, value: op === 'contains' && typeof typed !== 'string' ? text.trim() : typed, ...ignoring }
}

export const conditionToDraft = ({ path, op, value, values, ignore_case }: WebhookFilterCondition): ConditionDraft => ({
  key: draftKey('c'),
  path,
  op,
  value:
    op === 'in'
      ? (values ?? []).map((item) => conditionValueToText(item, true)).join(', ')
      : value === undefined || !needsValue(op)
        ? ''
        : conditionValueToText(value),
  ignoreCase: ignore_case === true,
})

export const draftsFromEventFilters = (filters: readonly WebhookEventFilter[]): EventFilterDraft[] =>
  filters.map(({ event, actions = [], conditions = [] }) => ({
    key: draftKey('r'),
    event,
    actions: actions.join(', '),
    conditions: conditions.map(conditionToDraft),
  }))

export interface ResolvedEventFilters {
  /**
   * Has one entry for each draft rule, even if its event is empty.
   */
  filters: WebhookEventFilter[]
  /** Error codes by the key of the rule or condition. */
  errors: {
    events: Map<string, 'event_required'>
    paths: Map<string, PathError>
    values: Map<string, ValueError>
  }
  valid: boolean
}

export function resolveEventFilterDrafts(drafts: readonly EventFilterDraft[]): ResolvedEventFilters {
  const errors: ResolvedEventFilters['errors'] = { events: new Map(), paths: new Map(), values: new Map() }
  const filters = drafts.map((rule): WebhookEventFilter => {
    const event = rule.event.trim()
    if (event === '') errors.events.set(rule.key, 'event_required')
    // An empty name becomes an empty array, which `flatMap` removes, so " , " gives no actions.
    const actions = rule.actions.split(',').flatMap((action) => action.trim() || [])
    const conditions = rule.conditions.flatMap((draft) => {
      const faults = conditionErrors(draft)
      if (faults.path) errors.paths.set(draft.key, faults.path)
      if (faults.value) errors.values.set(draft.key, faults.value)
      return buildCondition(draft) ?? []
    })
    // Empty lists are omitted rather than sent as `[]`.
    return { event, ...(actions.length > 0 && { actions }), ...(conditions.length > 0 && { conditions }) }
  })
  return { filters, errors, valid: Object.values(errors).every(({ size }) => size === 0) }
}

/** Returns the same text for equal filters, regardless of the order of their fields. */
export const serializeEventFilters = (filters: readonly WebhookEventFilter[]): string =>
  JSON.stringify(
    filters.map(({ event, actions = [], conditions = [] }) => ({
      event,
      actions,
      conditions: conditions.map(({ path, op, value, values, ignore_case }) => ({
        path,
        op,
        value,
        values,
        ignore_case: ignore_case === true,
      })),
    })),
  )
