import { DUE_DATE_FILTERS } from '../../issues/filters/dimensions.ts'
import { readKnown, readTexts } from '../../issues/filters/filter-fields.ts'
import { recordOf } from '../../lib/is-record.ts'
import { INBOX_TYPE_GROUPS } from './notification-types.ts'

/** What the inbox can be filtered by, in the order of the menu: first the notification, then its issue. */
export const NOTIFICATION_DIMENSIONS = ['unread', 'type', 'actor', 'received'] as const
export const ISSUE_DIMENSIONS = ['status', 'priority', 'agent', 'project', 'assignee', 'label', 'dueDate'] as const
const INBOX_DIMENSIONS = [...NOTIFICATION_DIMENSIONS, ...ISSUE_DIMENSIONS]

export type InboxDimension = (typeof INBOX_DIMENSIONS)[number]

/**
 * The filters of the inbox. Actors and assignees are stored as type, colon and id. "none" means no assignee or no
 * project.
 */
export interface InboxFilters {
  unreadOnly: boolean
  types: string[]
  actors: string[]
  received: 'today' | 'last_7_days' | 'last_30_days' | null
  statuses: string[]
  priorities: string[]
  agent: 'running' | 'idle' | null
  projects: string[]
  assignees: string[]
  labels: string[]
  dueDates: string[]
  /** The dimensions set to "is not". This has no effect without selected values. */
  negated: InboxDimension[]
}

/** The fields of dimensions with several values. These dimensions have an "is" / "is not" switch. */
export const INBOX_DIMENSION_FIELD = {
  type: 'types',
  actor: 'actors',
  status: 'statuses',
  priority: 'priorities',
  project: 'projects',
  assignee: 'assignees',
  label: 'labels',
  dueDate: 'dueDates',
} as const satisfies Partial<Record<InboxDimension, keyof InboxFilters>>
export type InboxListDimension = keyof typeof INBOX_DIMENSION_FIELD

const NEGATABLE_INBOX_DIMENSIONS = Object.keys(INBOX_DIMENSION_FIELD) as InboxListDimension[]

export const isInboxListDimension = (dimension: InboxDimension): dimension is InboxListDimension =>
  Object.hasOwn(INBOX_DIMENSION_FIELD, dimension)

/** Issue fields that only newer servers include in notifications. */
export const INBOX_ISSUE_FIELD_DIMENSIONS = ['project', 'assignee', 'label', 'dueDate'] as const

export const EMPTY_INBOX_FILTERS: InboxFilters = {
  unreadOnly: false,
  types: [],
  actors: [],
  received: null,
  statuses: [],
  priorities: [],
  agent: null,
  projects: [],
  assignees: [],
  labels: [],
  dueDates: [],
  negated: [],
}

/** The dimensions with an active filter, in menu order. */
export const activeInboxFilterKeys = (filters: InboxFilters): InboxDimension[] =>
  INBOX_DIMENSIONS.filter((dimension) => {
    if (isInboxListDimension(dimension)) return filters[INBOX_DIMENSION_FIELD[dimension]].length > 0
    return dimension === 'unread' ? filters.unreadOnly : filters[dimension] !== null
  })

/** The number of dimensions with an active filter. */
export const inboxFilterCount = (filters: InboxFilters): number => activeInboxFilterKeys(filters).length

/** Ignores an "is not" without values. */
export const effectiveNegated = (filters: InboxFilters): InboxDimension[] => {
  const active = activeInboxFilterKeys(filters)
  return filters.negated.filter((dimension) => active.includes(dimension))
}

export function withoutInboxFilter(filters: InboxFilters, dimension: InboxDimension): InboxFilters {
  if (!isInboxListDimension(dimension))
    return { ...filters, ...(dimension === 'unread' ? { unreadOnly: false } : { [dimension]: null }) }
  return {
    ...filters,
    [INBOX_DIMENSION_FIELD[dimension]]: [],
    negated: filters.negated.filter((negated) => negated !== dimension),
  }
}

const oneOf = <T extends string>(known: readonly T[], stored: unknown): T | null =>
  known.find((value) => value === stored) ?? null

/** Reads stored filters of any version. Unknown values are dropped. */
export function sanitizeInboxFilters(stored: unknown): InboxFilters {
  const entry = recordOf(stored)
  const texts = (field: keyof InboxFilters) => readTexts(entry[field]) ?? []
  const filters: InboxFilters = {
    unreadOnly: entry['unreadOnly'] === true,
    types: readKnown(INBOX_TYPE_GROUPS)(entry['types']) ?? [],
    actors: texts('actors'),
    received: oneOf(['today', 'last_7_days', 'last_30_days'], entry['received']),
    statuses: texts('statuses'),
    priorities: texts('priorities'),
    // Older versions only had a switch for issues without an active agent.
    agent: oneOf(['running', 'idle'], entry['agent']) ?? (entry['idleOnly'] === true ? 'idle' : null),
    projects: texts('projects'),
    assignees: texts('assignees'),
    labels: texts('labels'),
    dueDates: readKnown(DUE_DATE_FILTERS)(entry['dueDates']) ?? [],
    negated: readKnown(NEGATABLE_INBOX_DIMENSIONS)(entry['negated']) ?? [],
  }
  return { ...filters, negated: effectiveNegated(filters) }
}

/** Whether the server sends the fields that a filter needs. "unknown" until a row has been loaded. */
export type InboxFilterSupport = 'supported' | 'unsupported' | 'unknown'

interface InboxFilterSupports {
  priority: InboxFilterSupport
  issueFields: InboxFilterSupport
  archived?: boolean
}

const effective = new WeakMap<InboxFilters, Map<string, InboxFilters>>()

/**
 * Returns the filters that a list supports. The others stay selected but have no effect: applied to rows without these
 * fields they would hide everything, and an older archive ignores unknown parameters. Returns the same object for the
 * same input, because an open row is kept in the list only while the filters are the same object.
 */
export function effectiveInboxFilters(filters: InboxFilters, support: InboxFilterSupports): InboxFilters {
  const known = effective.get(filters) ?? new Map<string, InboxFilters>()
  effective.set(filters, known)
  const key = `${support.priority} ${support.issueFields} ${support.archived ?? false}`
  const result = known.get(key) ?? withoutUnsupported(filters, support)
  known.set(key, result)
  return result
}

function withoutUnsupported(filters: InboxFilters, support: InboxFilterSupports): InboxFilters {
  const { priority, issueFields, archived = false } = support
  const dropped = new Set<InboxDimension>()
  if (priority !== 'supported') dropped.add('priority')
  if (issueFields !== 'supported') {
    for (const dimension of INBOX_ISSUE_FIELD_DIMENSIONS) dropped.add(dimension)
    if (archived) for (const dimension of ['type', 'received', ...filters.negated] as const) dropped.add(dimension)
  }
  if (archived) dropped.add('agent')
  const active = activeInboxFilterKeys(filters)
  return [...dropped].filter((dimension) => active.includes(dimension)).reduce(withoutInboxFilter, filters)
}
