import {
  BUILT_IN_STATUS_LABEL,
  isBuiltInIssueStatus,
  isIssueStatusCategory,
  normalizeIssueStatusCategory,
  STATUS_ORDER,
} from '../issues/status-category.ts'
import type { IssueStatus, IssueStatusCategory } from '../types/issue.ts'

/** For code without translations. */
const CATEGORY_LABEL: Record<IssueStatusCategory, string> = {
  unstarted: 'Unstarted',
  started: 'Started',
  done: 'Done',
  closed: 'Closed',
}

interface StatusLookups {
  /** As the server lists them, archived ones included. */
  statuses: IssueStatus[]
  activeStatuses: IssueStatus[]
  /** Always answers: a key that nobody knows counts as unstarted. */
  categoryOf: (key: string) => IssueStatusCategory
  entryOf: (key: string) => IssueStatus | undefined
  colorOf: (key: string) => string | null
  iconOf: (key: string) => string | null
  /** Screens use `useStatusLabel`, which translates. */
  labelOf: (key: string) => string
  /** Without archived ones. */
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

/** Built-in statuses have the theme's colours. */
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
    // The second step reads a built-in key; a category's own name is no status.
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
/** Dozens of cards, rows and pickers read the same list at once. */
const lookups = new WeakMap<IssueStatus[], StatusLookups>()

function sharedLookups(entries: IssueStatus[] | undefined): StatusLookups {
  if (!entries) return notLoaded
  let held = lookups.get(entries)
  if (!held) lookups.set(entries, (held = lookupsIn(entries)))
  return held
}

/** Also for code outside screens that holds a list already. */
export function buildIssueStatusCatalog(
  entries: IssueStatus[] | undefined,
  state?: StatusLoadState,
): IssueStatusCatalog {
  return {
    ...sharedLookups(entries),
    isPending: state?.isPending ?? entries === undefined,
    // What is there can still be shown.
    isError: state?.isError === true && entries === undefined,
    retry: state?.retry ?? (() => {}),
  }
}
