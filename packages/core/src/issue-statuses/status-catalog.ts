import {
  BUILT_IN_STATUS_LABEL,
  isBuiltInIssueStatus,
  isIssueStatusCategory,
  normalizeIssueStatusCategory,
  STATUS_ORDER,
} from '../issues/status-category.ts'
import type { IssueStatus, IssueStatusCategory } from '../types/issue.ts'

/** English names of the categories, for code outside of React, which has no translations. */
const CATEGORY_LABEL: Record<IssueStatusCategory, string> = {
  unstarted: 'Unstarted',
  started: 'Started',
  done: 'Done',
  closed: 'Closed',
}

interface StatusLookups {
  /** In the server's order, including archived ones. */
  statuses: IssueStatus[]
  activeStatuses: IssueStatus[]
  /** An unknown key counts as unstarted. */
  categoryOf: (key: string) => IssueStatusCategory
  entryOf: (key: string) => IssueStatus | undefined
  colorOf: (key: string) => string | null
  iconOf: (key: string) => string | null
  /** Not translated. Components use `useStatusLabel` instead. */
  labelOf: (key: string) => string
  /** Without archived statuses. */
  inCategory: (category: IssueStatusCategory) => IssueStatus[]
  isLoaded: boolean
  hasCustomStatuses: boolean
}

export interface StatusLoadState {
  isPending: boolean
  isError: boolean
  retry: () => unknown
}

export interface IssueStatusCatalog extends StatusLookups, StatusLoadState {}

/** The status's own colour. Null for built-in statuses, because the theme sets theirs. */
export const issueStatusColor = (entry: IssueStatus | undefined): string | null =>
  entry && !entry.is_system ? entry.color || null : null

function lookupsIn(entries: IssueStatus[] | undefined): StatusLookups {
  const statuses = entries ?? []
  const activeStatuses = statuses.filter(({ archived_at }) => !archived_at)
  const byKey = new Map(statuses.map((entry) => [entry.key, entry]))
  const inCategory = (category: IssueStatusCategory) =>
    activeStatuses.filter((entry) => normalizeIssueStatusCategory(entry.category) === category)
  const byCategory = new Map(STATUS_ORDER.map((category) => [category, inCategory(category)]))
  const entryOf = (key: string) => byKey.get(key)
  return {
    statuses,
    activeStatuses,
    // The fallback applies to built-in statuses only. `normalizeIssueStatusCategory` would also accept the name of a
    // category, which is not a status.
    categoryOf: (key) =>
      normalizeIssueStatusCategory(entryOf(key)?.category) ??
      (isBuiltInIssueStatus(key) ? normalizeIssueStatusCategory(key)! : 'unstarted'),
    entryOf,
    colorOf: (key) => issueStatusColor(entryOf(key)),
    iconOf(key) {
      const entry = entryOf(key)
      return entry && !entry.is_system ? entry.icon || null : null
    },
    labelOf(key) {
      const name = entryOf(key)?.name
      if (name) return name
      if (isBuiltInIssueStatus(key)) return BUILT_IN_STATUS_LABEL[key]
      return isIssueStatusCategory(key) ? CATEGORY_LABEL[key] : key
    },
    inCategory: (category) => byCategory.get(category) ?? [],
    isLoaded: entries !== undefined,
    hasCustomStatuses: statuses.some(({ is_system }) => !is_system),
  }
}

const notLoaded = lookupsIn(undefined)
/**
 * The lookups of each list of statuses. They are cached, because dozens of cards, rows and pickers use them at once.
 */
const lookups = new WeakMap<IssueStatus[], StatusLookups>()

function sharedLookups(entries: IssueStatus[] | undefined): StatusLookups {
  if (!entries) return notLoaded
  let held = lookups.get(entries)
  if (!held) lookups.set(entries, (held = lookupsIn(entries)))
  return held
}

/**
 * Builds the lookups for a workspace's statuses. Can also be used outside of components, with a list from the cache.
 */
export function buildIssueStatusCatalog(
  entries: IssueStatus[] | undefined,
  state?: StatusLoadState,
): IssueStatusCatalog {
  return {
    ...sharedLookups(entries),
    isPending: state?.isPending ?? entries === undefined,
    // A failed refetch isn't an error as long as there is older data to show.
    isError: state?.isError === true && entries === undefined,
    retry: state?.retry ?? (() => {}),
  }
}
