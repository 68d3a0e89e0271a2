import { isRecord, recordOf } from '../../lib/is-record.ts'
import type { ActorRef } from '../../types/actor.ts'
import { PROJECT_STATUS_ORDER } from '../../projects/project-vocabulary.ts'
import { ACTOR_TYPES } from './actor-value.ts'
import {
  DUE_DATE_FILTERS,
  EMPTY_SIMPLE_FILTER_FIELDS,
  ISSUE_RELATION_FILTERS,
  NEGATABLE_FILTER_DIMENSIONS,
  PRIORITY_DISPLAY_ORDER,
  type SimpleFilterFields,
} from './dimensions.ts'
import type { FilterGroup } from './filter-tree.ts'
import { type PropertyFilters, readPropertyMembers } from './property-filter.ts'
import { sanitizeAdvancedFilter } from './stored-filter-tree.ts'

/** All filters of a page, except for the date range, which is never stored. */
export interface IssueFilterFields extends SimpleFilterFields {
  /** The rule tree. The page is in advanced mode while this is set. */
  advancedFilter: FilterGroup | null
  /** At most one of `agentRunningFilter` and `agentIdleFilter` is true. */
  agentRunningFilter: boolean
  agentIdleFilter: boolean
  unreadFilter: boolean
}

/** Creates new lists on each call, so that pages never share them. */
export const emptyFilterFields = (): IssueFilterFields => ({
  ...structuredClone(EMPTY_SIMPLE_FILTER_FIELDS),
  advancedFilter: null,
  agentRunningFilter: false,
  agentIdleFilter: false,
  unreadFilter: false,
})

/** The strings of a stored list without duplicates. Undefined if it isn't a list. */
export const readTexts = (stored: unknown): string[] | undefined =>
  Array.isArray(stored) ? [...new Set(stored.filter((value) => typeof value === 'string' && value !== ''))] : undefined

/** Keeps the known values of a stored list. */
export const readKnown =
  <T extends string>(known: readonly T[]) =>
  (stored: unknown): T[] | undefined =>
    readTexts(stored)?.filter((value): value is T => known.includes(value as T))

const isActorRef = (value: unknown): value is ActorRef =>
  isRecord(value) &&
  ACTOR_TYPES.some((type) => type === value['type']) &&
  typeof value['id'] === 'string' &&
  value['id'] !== ''

const readActors = (stored: unknown) =>
  Array.isArray(stored) ? stored.filter(isActorRef).map(({ type, id }) => ({ type, id })) : undefined

const readFlag = (stored: unknown) => stored === true

function readPropertyFilters(stored: unknown): PropertyFilters | undefined {
  if (!isRecord(stored)) return undefined
  const read = Object.entries(stored).map(([id, members]) => [id, readPropertyMembers(members)] as const)
  return Object.fromEntries(read.filter(([, members]) => members.length > 0))
}

const readers: { [K in keyof IssueFilterFields]: (stored: unknown) => IssueFilterFields[K] | undefined } = {
  statusFilters: readTexts,
  priorityFilters: readKnown(PRIORITY_DISPLAY_ORDER),
  assigneeFilters: readActors,
  includeNoAssignee: readFlag,
  creatorFilters: readActors,
  projectFilters: readTexts,
  includeNoProject: readFlag,
  projectStatusFilters: readKnown(PROJECT_STATUS_ORDER),
  labelFilters: readTexts,
  relationFilters: readKnown(ISSUE_RELATION_FILTERS),
  dueDateFilters: readKnown(DUE_DATE_FILTERS),
  negatedFilters: readKnown(NEGATABLE_FILTER_DIMENSIONS),
  propertyFilters: readPropertyFilters,
  advancedFilter: sanitizeAdvancedFilter,
  agentRunningFilter: readFlag,
  agentIdleFilter: readFlag,
  unreadFilter: readFlag,
}

export const FILTER_FIELDS = Object.keys(readers) as (keyof IssueFilterFields)[]

/**
 * Merges stored filters of any version into `fallback`. A shared view may come from another version of the application,
 * so invalid values must not break the page, and unknown ones are dropped.
 */
export function readFilterFields(stored: unknown, fallback: IssueFilterFields): IssueFilterFields {
  const record = recordOf(stored)
  const read = FILTER_FIELDS.map((field) => {
    const value = record[field] === undefined ? undefined : readers[field](record[field])
    return [field, value === undefined ? fallback[field] : value]
  })
  const fields = Object.fromEntries(read) as IssueFilterFields
  return { ...fields, agentIdleFilter: fields.agentIdleFilter && !fields.agentRunningFilter }
}
