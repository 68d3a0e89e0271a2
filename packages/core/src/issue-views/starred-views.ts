import type { IssueView } from '../api/endpoints/views.ts'
import { BUILTIN_VIEW_KEYS, builtinViewItemId, type BuiltinViewKey, savedViewItemId } from './builtin-views.ts'

/** An item in the sidebar's list of views. */
export type StarredView =
  | { id: string; kind: 'builtin'; key: BuiltinViewKey }
  | { id: string; kind: 'view'; view: IssueView }

// Ids stored by earlier versions.
const LEGACY_MY_WORK_IDS = ['builtin:my_issues', 'builtin:my_agents']
const LEGACY_UNREAD_ID = 'builtin:unread'

const unique = (ids: readonly string[]) => [...new Set(ids)]

/** Converts an order stored by an earlier version to the current built-in views. */
export function migrateSidebarViewOrder(order: readonly string[]): string[] {
  if (!order.some((id) => id === LEGACY_UNREAD_ID || LEGACY_MY_WORK_IDS.includes(id))) return [...order]
  const myWork = builtinViewItemId('my_work')
  const added = [builtinViewItemId('working'), builtinViewItemId('subscribed')].filter((id) => !order.includes(id))
  const next: string[] = []
  for (const id of order) {
    if (id === LEGACY_UNREAD_ID) continue
    if (!LEGACY_MY_WORK_IDS.includes(id)) next.push(id)
    else if (!next.includes(myWork)) next.push(myWork, ...added)
  }
  return unique(next)
}

/** The default order: built-in views, the person's own views, and those they had pinned in earlier versions. */
export const defaultSidebarViewOrder = (
  views: readonly Pick<IssueView, 'id' | 'owner_id'>[],
  userId: string | undefined,
  pinnedViewIds: readonly string[],
): string[] =>
  unique([
    ...BUILTIN_VIEW_KEYS.map(builtinViewItemId),
    ...views.filter(({ owner_id }) => userId !== undefined && owner_id === userId).map(({ id }) => savedViewItemId(id)),
    ...pinnedViewIds.map(savedViewItemId),
  ])

/** Skips views that were deleted or are no longer shared. */
export function resolveSidebarViewItems(order: readonly string[], views: readonly IssueView[]): StarredView[] {
  const builtins = new Map(BUILTIN_VIEW_KEYS.map((key) => [builtinViewItemId(key), key]))
  const saved = new Map(views.map((view) => [savedViewItemId(view.id), view]))
  return unique(order).flatMap((id): StarredView[] => {
    const key = builtins.get(id)
    if (key) return [{ id, kind: 'builtin', key }]
    const view = saved.get(id)
    return view ? [{ id, kind: 'view', view }] : []
  })
}

/** The new order after the visible rows were rearranged. Ids without a row keep their position. */
export function reorderSidebarViewOrder(order: readonly string[], visibleIds: readonly string[]): string[] {
  const visible = new Set(visibleIds)
  const left = [...visibleIds]
  const next = unique(order).map((id) => (visible.has(id) ? left.shift()! : id))
  return [...next, ...left]
}
