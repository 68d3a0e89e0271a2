import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { groupFrom, persistedGroup } from './stored-tabs.ts'
import { groupOf } from './tab-group.ts'
import type { TabState } from './tab-types.ts'

/** Replaces the slug in all URLs of a stored value, in object keys as well. */
function withSlug(value: unknown, from: string, to: string): unknown {
  if (typeof value === 'string')
    return value === `/${from}` || value.startsWith(`/${from}/`) ? `/${to}${value.slice(from.length + 1)}` : value
  if (Array.isArray(value)) return value.map((entry) => withSlug(entry, from, to))
  if (!isRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [withSlug(key, from, to) as string, withSlug(inner, from, to)]),
  )
}

/** Moves the tabs of a workspace to its new slug. */
export function moveWorkspaceTabs(state: TabState, from: string, to: string): Partial<TabState> {
  const group = groupOf(state, from)
  const moved = group && groupFrom(withSlug(persistedGroup(group), from, to), to)
  if (!moved) return {}
  return {
    byWorkspace: { ...omit(state.byWorkspace, [from]), [to]: moved },
    activeWorkspaceSlug: state.activeWorkspaceSlug === from ? to : state.activeWorkspaceSlug,
  }
}
