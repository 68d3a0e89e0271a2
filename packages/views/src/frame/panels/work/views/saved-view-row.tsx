/*
 * Renders the sidebar row of a view that a user has saved, with its menu, its count and its
 * expandable list of issues. `useViewRequest` turns the view's definition into request parameters,
 * which both the count and the list use. The row has two forms: normally a `ViewRow`, and a text
 * field while the view is being renamed in the sidebar. Which form appears depends on a shared
 * rename store, which the menu starts and the text field stops.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import { useIssueUnreadIds } from '@quorvel/core/issues/queries/issue-unread-marks.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { filterDependencyState } from '@quorvel/core/issues/surface/filter-dependency.ts'
import { viewSidebarNeedsUnread, viewSidebarRequest } from '@quorvel/core/issues/surface/sidebar/view-request.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useToday } from '@quorvel/core/lib/use-today.ts'
import { useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Copy, EyeOff, Layers, Link, Pencil, SlidersHorizontal, Trash2 } from 'lucide-react'
import { memo, useMemo } from 'react'
import { useIssueViewRenameStore } from '../../../../issues/saved-views/issue-view-requests.ts'
import type { IssueViewActions } from '../../../../issues/saved-views/use-issue-view-actions.ts'
import { ViewNameInput } from '../../../../issues/saved-views/view-name-input.tsx'
import { ViewVisibilityMenuItems } from '../../../../issues/saved-views/view-visibility-menu-items.tsx'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from '../../../../layout/list-column/panel-row.ts'
import { useListedCount } from './use-listed-count.ts'
import { ViewRow, viewItemProps } from './view-row.tsx'

/**
 * The row is memoised, so `actions` and `onDelete` must keep their identity between renders of the
 * section. A new object or function each time would make each row render again.
 */
interface SavedViewRowProps {
  wsId: string
  /** The id of the starred item, not of the view. */
  id: string
  view: IssueView
  /** Whether the view's page is open. The page can show several views. */
  isItsPage: boolean
  activeIssueId: string | null
  actions: IssueViewActions
  /** Deletes the view after a confirmation. */
  onDelete: (view: IssueView) => void
}

/** Memoised, because the section renders on every navigation. */
export const SavedViewRow = memo(function SavedViewRow({
  wsId,
  id,
  view,
  isItsPage,
  activeIssueId,
  actions,
  onDelete,
}: SavedViewRowProps) {
  const { t } = useT('layout')
  // The target supplies the link and the key of the container in which the view is shown. Reading
  // and setting the active view must both use this key, or a click would not highlight the row.
  const target = issueViewTarget(wsId, view, useWorkspacePaths())
  // The selector returns a boolean, so the row renders again only when its own state flips and not
  // whenever another view becomes active.
  const isOpen = useActiveIssueViewStore(({ active }) => active[target.containerKey] === view.id)
  const showCount = useSidebarTreeStore((tree) => tree.viewsShowCount)
  const request = useViewRequest(wsId, view)
  const count = useListedCount(wsId, request.params, showCount)
  // The surface is compared as well as the id, because a view can also be renamed elsewhere.
  // Without that check, this row would turn into a text field at the same time.
  const isRenamed = useIssueViewRenameStore(
    (rename) => rename.target?.viewId === view.id && rename.target.surface === 'sidebar',
  )
  // Both conditions are needed: the store still names the view after its page is left, and one
  // page can show several views.
  const active = isItsPage && isOpen
  // Controls the edit, rename and delete items. Duplicating, copying the link and removing the row
  // from the sidebar don't depend on it.
  const canManage = actions.canManage(view)

  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render. The list item keeps its drag props, so the row remains the same item for sorting,
  // but the link, menu and issue list are gone until `onDone` clears the rename target.
  if (isRenamed)
    return (
      <li {...viewItemProps(id)}>
        <div {...panelRowAnchor(active)} className={cn(PANEL_ROW_CLASS, panelRowStateClass(active), 'min-h-9')}>
          <Layers size={16} className="flex-none" />
          <ViewNameInput
            initial={view.name}
            onCommit={(name) => void actions.rename(view, name)}
            onDone={() => useIssueViewRenameStore.getState().stop()}
          />
        </div>
      </li>
    )
  return (
    <ViewRow
      id={id}
      wsId={wsId}
      source={id}
      href={target.href}
      label={view.name}
      icon={<Layers />}
      active={active}
      request={request}
      count={count}
      activeIssueId={activeIssueId}
      onNavigateInPlace={() => useActiveIssueViewStore.getState().setActive(target.containerKey, view.id)}
      menu={
        <>
          {canManage && (
            <>
              <DropdownMenuItem onClick={() => actions.edit(view)}>
                <SlidersHorizontal />
                {t(($) => $.panels.work.view_edit)}
              </DropdownMenuItem>
              <DropdownMenuItem onClick={() => useIssueViewRenameStore.getState().start(view.id, 'sidebar')}>
                <Pencil />
                {t(($) => $.panels.work.view_rename)}
              </DropdownMenuItem>
            </>
          )}
          <DropdownMenuItem onClick={() => void actions.duplicate(view, 'sidebar')}>
            <Copy />
            {t(($) => $.panels.work.view_duplicate)}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => void actions.copyLink(target.href)}>
            <Link />
            {t(($) => $.panels.work.view_copy_link)}
          </DropdownMenuItem>
          <ViewVisibilityMenuItems view={view} actions={actions} />
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={() => actions.sidebar.unstar(id)}>
            <EyeOff />
            {t(($) => $.panels.work.view_remove)}
          </DropdownMenuItem>
          {canManage && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem variant="destructive" onClick={() => onDelete(view)}>
                <Trash2 />
                {t(($) => $.panels.work.view_delete)}
              </DropdownMenuItem>
            </>
          )}
        </>
      }
    />
  )
})

/**
 * Builds the same shape of request as the built-in views do, so that `ViewRow` needn't know which
 * kind of view it shows.
 */
function useViewRequest(wsId: string, view: IssueView) {
  const today = useToday()
  const needsUnread = viewSidebarNeedsUnread(view)
  // Called for each view to keep the order of hooks, with a flag that tells whether this view's
  // filters use the unread marks.
  const unread = useIssueUnreadIds(wsId, needsUnread)
  const { unresolved, error, retry } = filterDependencyState(needsUnread, [unread])
  // Undefined while the unread marks are needed but not there yet, which also keeps the count at
  // 0. `today` is a dependency, so a row that stays mounted gets a new request when the day
  // changes. The memo otherwise keeps the object stable for the count's own memo.
  const params = useMemo(
    () => (unresolved ? undefined : viewSidebarRequest(view, today, unread.data)),
    [unresolved, view, today, unread.data],
  )
  return { params, isError: error, retry }
}
