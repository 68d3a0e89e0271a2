import type { IssueView } from '../api/endpoints/views.ts'
import { BUILTIN_VIEW_KEYS, builtinViewItemId, type BuiltinViewKey, savedViewItemId } from './builtin-views.ts'

/** A row of the sidebar's list of views. */
export type StarredView =
  | { id: string; kind: 'builtin'; key: BuiltinViewKey }
  | { id: string; kind: 'view'; view: IssueView }

// Documents of earlier versions hold these ids.
const LEGACY_MY_WORK_IDS = ['builtin:my_issues', 'builtin:my_agents']
const LEGACY_UNREAD_ID = 'builtin:unread'

const unique = (ids: readonly string[]) => [...new Set(ids)]

/** Brings an order of an earlier version up to today's built-in views. */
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

/** The order until somebody changes it: built-in views, the person's own, and those they once pinned. */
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

/** Leaves out views that were deleted or are no longer shared. */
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

/** The order after the visible rows were rearranged. Ids without a row keep their place. */
export function reorderSidebarViewOrder(order: readonly string[], visibleIds: readonly string[]): string[] {
  const visible = new Set(visibleIds)
  const left = [...visibleIds]
  const next = unique(order).map((id) => (visible.has(id) ? left.shift()! : id))
  return [...next, ...left]
}
