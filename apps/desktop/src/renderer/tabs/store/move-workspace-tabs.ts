import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { groupFrom, persistedGroup } from './stored-tabs.ts'
import { groupOf } from './tab-group.ts'
import type { TabGroup, TabState } from './tab-types.ts'

/** Changes all texts of a stored value, also object keys. */
function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value)
  if (Array.isArray(value)) return value.map((entry) => mapTexts(entry, change))
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [change(key), mapTexts(inner, change)]))
}

const withTexts = (group: TabGroup, slug: string, change: (text: string) => string) =>
  groupFrom(mapTexts(persistedGroup(group), change), slug)

/** Moves the tabs of a workspace to its new slug. */
export function moveWorkspaceTabs(state: TabState, from: string, to: string): Partial<TabState> {
  const isInside = (url: string) => url === `/${from}` || url.startsWith(`/${from}/`)
  const group = groupOf(state, from)
  const moved =
    group && withTexts(group, to, (text) => (isInside(text) ? `/${to}${text.slice(from.length + 1)}` : text))
  if (!moved) return {}
  return {
    byWorkspace: { ...omit(state.byWorkspace, [from]), [to]: moved },
    activeWorkspaceSlug: state.activeWorkspaceSlug === from ? to : state.activeWorkspaceSlug,
  }
}

/**
 * Updates the URLs of issues if the workspace's issue prefix has changed. The numbers of issues never change, but the
 * server doesn't know the old identifiers any more.
 */
export function updateIssuePrefix(
  state: TabState,
  { slug, issue_prefix: prefix }: Pick<Workspace, 'slug' | 'issue_prefix'>,
): Partial<TabState> {
  const group = groupOf(state, slug)
  if (!group || !prefix) return {}
  let isChanged = false
  const updated = withTexts(group, slug, (text) => {
    const [before, path, known] = /^(\/[^/]+\/issues\/)([A-Z][A-Z\d]*)(?=-\d+\b)/.exec(text) ?? []
    if (before === undefined || known === prefix) return text
    isChanged = true
    return `${path}${prefix}${text.slice(before.length)}`
  })
  return isChanged && updated ? { byWorkspace: { ...state.byWorkspace, [slug]: updated } } : {}
}
