/*
 * Counts issues per filter value, either from loaded issues or from the facets of the server. Both
 * ways fill the same set of maps, in which issues without an assignee or project are kept under a
 * reserved key. A last step turns that key into separate numbers, so that it never shows up as an
 * assignee or project.
 */
import type { IssueTableFacets } from '../../types/issue-table.ts'
import type { Issue } from '../../types/issue.ts'

type Counts = ReadonlyMap<string, number>

/** The number of issues for each value. Values without issues are absent. */
export interface IssueFilterCounts {
  status: Counts
  priority: Counts
  /** By actor key, such as "member:…". */
  assignee: Counts
  creator: Counts
  noAssignee: number
  project: Counts
  noProject: number
  label: Counts
  /** By property id, then by value. */
  property: ReadonlyMap<string, Counts>
}

/**
 * Facets of other kinds are ignored, except for "property", which is handled separately because it
 * has one map per property id.
 */
const counted = ['status', 'priority', 'assignee', 'creator', 'project', 'label'] as const
type CountedKind = (typeof counted)[number]

const NONE = '__none__'

function emptyCounts() {
  const maps = Object.fromEntries(counted.map((kind) => [kind, new Map<string, number>()]))
  return { ...(maps as Record<CountedKind, Map<string, number>>), property: new Map<string, Map<string, number>>() }
}

/**
 * Takes the reserved key out of the maps and changes them in place. The result shares these maps,
 * so `{ '__none__': 7, 'member:mira': 2 }` ends as `noAssignee: 7` and a map with only mira.
 */
const withNone = (counts: ReturnType<typeof emptyCounts>): IssueFilterCounts => {
  const take = (kind: 'assignee' | 'project') => {
    const count = counts[kind].get(NONE) ?? 0
    counts[kind].delete(NONE)
    return count
  }
  return { noAssignee: take('assignee'), noProject: take('project'), ...counts }
}

export function countsFromFacets({ facets }: IssueTableFacets): IssueFilterCounts {
  const counts = emptyCounts()
  for (const { kind, property_id, values } of facets) {
    // The server has already added up each value, so the map replaces the empty one instead of
    // adding to it.
    const byKey = new Map(values.map(({ key, count }) => [key, count]))
    if (kind === 'property') {
      if (property_id) counts.property.set(property_id, byKey)
    } else if (counted.includes(kind as CountedKind)) counts[kind as CountedKind] = byKey
  }
  return withNone(counts)
}

const add = (counts: Map<string, number>, key: string) => counts.set(key, (counts.get(key) ?? 0) + 1)

/** Numbers aren't listed in any menu, so they aren't counted. */
const valuesOf = (value: unknown): string[] =>
  [value].flat().flatMap((one) => (typeof one === 'string' || typeof one === 'boolean' ? String(one) : []))

export function countIssues(issues: readonly Issue[]): IssueFilterCounts {
  const counts = emptyCounts()
  for (const issue of issues) {
    add(counts.status, issue.status)
    add(counts.priority, issue.priority)
    add(counts.assignee, issue.assignee_id ? `${issue.assignee_type}:${issue.assignee_id}` : NONE)
    // An issue without a creator isn't counted at all, as there is no number for that case.
    if (issue.creator_id) add(counts.creator, `${issue.creator_type}:${issue.creator_id}`)
    add(counts.project, issue.project_id ?? NONE)
    // An issue counts once for each of its labels, so the sum can exceed the number of issues.
    for (const { id } of issue.labels ?? []) add(counts.label, id)
    for (const [id, value] of Object.entries(issue.properties ?? {})) {
      const ofProperty = counts.property.get(id) ?? new Map<string, number>()
      // The map is stored before any value is added, so a property that holds only numbers or an
      // empty list still has an entry, with no counts in it.
      counts.property.set(id, ofProperty)
      for (const key of valuesOf(value)) add(ofProperty, key)
    }
  }
  return withNone(counts)
}
