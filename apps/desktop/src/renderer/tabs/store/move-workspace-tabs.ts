import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { groupFrom, persistedGroup } from './stored-tabs.ts'
import { groupOf } from './tab-group.ts'
import type { TabGroup, TabState } from './tab-types.ts'

/** Addresses stand in the tabs' values and keys alike. */
function withSlug(value: unknown, from: string, to: string): unknown {
  if (typeof value === 'string')
    return value === `/${from}` || value.startsWith(`/${from}/`) ? `/${to}${value.slice(from.length + 1)}` : value
  if (Array.isArray(value)) return value.map((entry) => withSlug(entry, from, to))
  if (!isRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [withSlug(key, from, to) as string, withSlug(inner, from, to)]),
  )
}

export const groupWithSlug = (group: TabGroup, from: string, to: string): TabGroup | undefined =>
  groupFrom(withSlug(persistedGroup(group), from, to), to)

/** The tabs of a workspace whose slug has changed, at their new addresses. */
export function moveWorkspaceTabs(state: TabState, from: string, to: string): Partial<TabState> {
  const group = groupOf(state, from)
  const moved = group && groupWithSlug(group, from, to)
  if (!moved) return {}
  return {
    byWorkspace: { ...omit(state.byWorkspace, [from]), [to]: moved },
    activeWorkspaceSlug: state.activeWorkspaceSlug === from ? to : state.activeWorkspaceSlug,
  }
}
