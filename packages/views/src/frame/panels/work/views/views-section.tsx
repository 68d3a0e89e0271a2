/*
 * Renders the sidebar section of starred views, both built-in and saved, and lets the user sort
 * them by dragging. The items come from `actions.sidebar`, pass through `useShownAhead`, and each
 * becomes a row of its kind. A drop shows the new order at once and then asks the sidebar actions
 * to store it. The section decides from the path and the open issue which rows may be highlighted,
 * and each row combines this with the active view from a store. A single delete dialog serves all
 * saved rows.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { BUILTIN_VIEW_KEYS } from '@quorvel/core/issue-views/builtin-views.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import { issueViewSeedDefinition } from '@quorvel/core/issue-views/view-definition.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { movedTo } from '@quorvel/core/lib/item-order.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useSortByDrag } from '@quorvel/ui/drag/use-sort-by-drag.ts'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { DeleteViewDialog } from '../../../../issues/saved-views/delete-view-dialog.tsx'
import type { IssueViewActions } from '../../../../issues/saved-views/use-issue-view-actions.ts'
import { PanelCount, PanelLink, PanelList } from '../../../../layout/list-column/panel-link.tsx'
import { SECTION_SETTINGS_REVEAL_CLASS, TREE_ROW_BUTTON_CLASS } from '../../../../layout/list-column/panel-row.ts'
import { PanelSection } from '../../../../layout/list-column/panel-section.tsx'
import { ViewsSectionSettings } from '../../settings/views-section-settings.tsx'
import { useShownAhead } from '../use-shown-ahead.ts'
import { BuiltinViewRow } from './builtin-view-row.tsx'
import { SavedViewRow } from './saved-view-row.tsx'

interface ViewsSectionProps {
  wsId: string
  pathname: string
  /** False if the open page has a pin. Then only the pin is highlighted. */
  plainRowsLit: boolean
  /**
   * Highlights the "all issues" row for an open issue. It only has an effect on an issue's page
   * and while `plainRowsLit` is true.
   */
  issueInAllIssues: boolean
  /** The id of the open issue. */
  activeIssueId: string | null
  /** The list in which the open issue is highlighted. */
  litSource: string | null
  actions: IssueViewActions
}

/**
 * Built-in views aren't part of the loaded list, so their number is added. Three saved views give
 * 3 plus the number of built-in keys. Until the list has loaded, the query's default of 0 applies
 * and the built-in views aren't counted either.
 */
const countOf = (views: IssueView[]) => views.length + BUILTIN_VIEW_KEYS.length

/** The starred views, in the user's order. */
export function ViewsSection({
  wsId,
  pathname,
  plainRowsLit,
  issueInAllIssues,
  activeIssueId,
  litSource,
  actions,
}: ViewsSectionProps) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const viewsPage = paths.views()
  const collapsed = useSidebarTreeStore((tree) => tree.viewsCollapsed)
  const setCollapsed = useSidebarTreeStore((tree) => tree.setViewsCollapsed)
  const showCount = useSidebarTreeStore((tree) => tree.viewsShowCount)
  const { data: total = 0 } = useQuery({ ...issueViewEverywhereOptions(wsId), select: countOf })
  // Holds the view that the user wants to delete. Rows set it through `onDelete`, and closing the
  // dialog sets it back to null.
  const [deleteTarget, setDeleteTarget] = useState<IssueView | null>(null)
  // The dropped order is shown until the cached items change. Without this, the rows would jump
  // back to their old places until the cache has the new order.
  const [items, showAhead] = useShownAhead(actions.sidebar.items)
  const sort = useSortByDrag('vertical', (id, over) => {
    // Starts from the items on screen and not from the cached ones, so a second drag before the
    // first is stored builds on the first. If there is no resulting order, nothing is shown ahead
    // or stored.
    const moved = movedTo(items, id, over, (item) => item.id)
    if (!moved) return
    showAhead(moved)
    // Sends the ids of the starred items, which for saved views differ from the ids of the views.
    actions.sidebar.reorder(moved.map((item) => item.id))
  })
  const newView = t(($) => $.panels.work.new_view)
  const create = () => {
    // Expands the section first, so that its rows are visible when the view is added.
    setCollapsed(false)
    void actions.create({
      scope: WORKSPACE_SCOPE,
      scopeVariant: null,
      definition: issueViewSeedDefinition({ query: {}, display: {} }),
      renameIn: 'header',
    })
  }
  return (
    <PanelSection
      label={t(($) => $.panels.work.views)}
      action={
        <>
          <ViewsSectionSettings sidebar={actions.sidebar} className={SECTION_SETTINGS_REVEAL_CLASS} />
          <button type="button" aria-label={newView} className={TREE_ROW_BUTTON_CLASS} onClick={create}>
            <Plus />
          </button>
        </>
      }
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      <PanelList {...sort}>
        {items.map((item) => {
          // At most the row whose id equals `litSource` gets the issue; the others get null, so an
          // issue that appears in several lists is highlighted in one.
          const litIssueId = litSource === item.id ? activeIssueId : null
          if (item.kind === 'view')
            return (
              <SavedViewRow
                key={item.id}
                {...{ wsId, actions }}
                id={item.id}
                view={item.view}
                isItsPage={plainRowsLit && pathname === issueViewTarget(wsId, item.view, paths).path}
                activeIssueId={litIssueId}
                onDelete={setDeleteTarget}
              />
            )
          // The slash restricts this to pages below the issues page. If that page is
          // `/acme/issues`, then `/acme/issues/12` matches, but `/acme/issues` itself and
          // `/acme/issues-old` don't.
          const isItsIssue = item.key === 'all_issues' && issueInAllIssues && pathname.startsWith(`${paths.issues()}/`)
          // Each built-in row gets the same `isItsPage`, since these views share one page; the row
          // itself compares its key with the active view. If the open page has a pin,
          // `plainRowsLit` turns off both kinds of highlight.
          return (
            <BuiltinViewRow
              key={item.id}
              {...{ wsId, actions }}
              builtin={item.key}
              isItsPage={plainRowsLit && pathname === paths.issues()}
              isItsIssue={plainRowsLit && isItsIssue}
              activeIssueId={litIssueId}
            />
          )
        })}
      </PanelList>
      <PanelList className="mt-px">
        <PanelLink
          href={viewsPage}
          label={t(($) => $.panels.work.all_views)}
          active={pathname === viewsPage}
          icon={<span className="size-4 flex-none" />}
          trailing={showCount && <PanelCount value={total} />}
          className="text-caption"
        />
      </PanelList>
      <DeleteViewDialog
        view={deleteTarget}
        onOpenChange={(open) => !open && setDeleteTarget(null)}
        onConfirm={actions.remove}
      />
    </PanelSection>
  )
}
