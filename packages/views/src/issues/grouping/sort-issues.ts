import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import { BUILT_IN_STATUS_ORDER } from '@quorvel/core/issues/status-category.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/** What an issue is sorted by. An issue without it stands last, whichever way the others go. */
type SortKey = string | number | undefined

const { compare: compareTexts } = new Intl.Collator()

/** What the order doesn't know stands behind all that it knows. */
const rankIn = (order: readonly string[], value: string) => {
  const rank = order.indexOf(value)
  return rank === -1 ? order.length : rank
}

function timeOf(date: string | null | undefined): SortKey {
  const time = date ? Date.parse(date) : Number.NaN
  return Number.isNaN(time) ? undefined : time
}

/** Null for the order made by hand. */
function keyReader(field: string, statusOrder: readonly string[]): ((issue: Issue) => SortKey) | null {
  const propertyId = propertyIdFromViewKey(field)
  if (propertyId !== null)
    return ({ properties }) => {
      const value = properties?.[propertyId]
      if (value === undefined || value === null || Array.isArray(value)) return undefined
      return typeof value === 'number' ? value : `${value as string | boolean}`
    }
  switch (field) {
    case 'priority':
      return ({ priority }) => rankIn(PRIORITY_DISPLAY_ORDER, priority)
    case 'status':
      return ({ status }) => rankIn(statusOrder, status)
    case 'start_date':
    case 'due_date':
    case 'created_at':
    case 'updated_at':
      return (issue) => timeOf(issue[field])
    case 'title':
      return ({ title }) => title
    default:
      return null
  }
}

function compareKeys(one: SortKey, other: SortKey, sign: number): number {
  if (one === undefined || other === undefined) return Number(one === undefined) - Number(other === undefined)
  if (typeof one === 'number' && typeof other === 'number') return (one - other) * sign
  return compareTexts(`${one}`, `${other}`) * sign
}

/**
 * The server's order, for views that arrange loaded issues themselves. `statusOrder` has every status of the workspace, archived ones
 * too, and is left out until they have arrived.
 */
export function sortIssues(
  issues: readonly Issue[],
  field: string,
  direction: string,
  statusOrder: readonly string[] = BUILT_IN_STATUS_ORDER,
): Issue[] {
  const keyOf = keyReader(field, statusOrder)
  if (!keyOf) return issues.toSorted((one, other) => one.position - other.position)
  const sign = direction === 'desc' ? -1 : 1
  // Thousands of issues share a few statuses, priorities or days: only those are compared.
  const byKey = new Map<SortKey, Issue[]>()
  for (const issue of issues) {
    const key = keyOf(issue)
    if (byKey.has(key)) byKey.get(key)!.push(issue)
    else byKey.set(key, [issue])
  }
  return [...byKey].toSorted(([one], [other]) => compareKeys(one, other, sign)).flatMap(([, equals]) => equals)
}
