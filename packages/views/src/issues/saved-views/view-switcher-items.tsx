/*
 * Renders the menu behind a page's title: a radio group that switches between the page itself,
 * built-in views and saved views, followed by actions. A choice leaves through `onSelect`, with
 * null for the page without a view. The open view is first classified as built-in or saved, which
 * decides what the star item toggles and whether the items for a saved view appear. The components
 * keep no state of their own; changes go to the passed actions, the callbacks or the rename store.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import {
  BUILTIN_VIEW_KEYS,
  builtinViewItemId,
  type BuiltinViewKey,
  filteredBuiltinView,
  savedViewItemId,
} from '@quorvel/core/issue-views/builtin-views.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueViewScope } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Copy, Layers, Link, Pencil, Plus, Trash2 } from 'lucide-react'
import { BUILTIN_VIEW_ICON, useBuiltinViewLabel } from './builtin-view-names.ts'
import { useIssueViewRenameStore } from './issue-view-requests.ts'
import type { IssueViewActions } from './use-issue-view-actions.ts'
import { StarItem } from './view-menu-items.tsx'
import { ViewVisibilityMenuItems } from './view-visibility-menu-items.tsx'

interface ViewSwitcherItemsProps {
  /** The name of the page while no view is open. */
  title: string
  /**
   * Built-in views are listed only for a workspace scope; the menus of other scopes have just the
   * page and its saved views.
   */
  scope: IssueViewScope
  views: readonly IssueView[]
  /**
   * Can be a built-in view as well as a saved one, so code that needs a saved view must use
   * `saved` below.
   */
  activeView: IssueView | null
  actions: IssueViewActions
  onSelect: (viewId: string | null) => void
  onCreate: () => void
  /**
   * Only reports the request. Nothing in this menu deletes the view itself.
   */
  onDelete: (view: IssueView) => void
}

/**
 * Radio value of the page's own item, which is the selected one while no view is open.
 */
const PAGE = ''
/**
 * On a workspace page, the page's own item already stands for `all_issues`, so listing that key
 * too would show the same issues twice.
 */
const builtins = BUILTIN_VIEW_KEYS.filter((key) => key !== 'all_issues')

/** Items of the menu that opens from a page's title: the page's views, and actions for the open one. */
export function ViewSwitcherItems({
  title,
  scope,
  views,
  activeView,
  actions,
  onSelect,
  onCreate,
  onDelete,
}: ViewSwitcherItemsProps) {
  const { t } = useT('issues')
  const builtinLabel = useBuiltinViewLabel()
  const isWorkspace = scope.scope_type === 'workspace'
  const saved = activeView && !filteredBuiltinView(activeView.id) ? activeView : null
  // The item that the star adds or removes. A workspace page without an open view falls back to
  // `all_issues`, and an open built-in view uses its own key. On a project page without a saved
  // view this is false, and the star item is left out.
  const starId = saved
    ? savedViewItemId(saved.id)
    : isWorkspace && builtinViewItemId((activeView?.id as BuiltinViewKey | undefined) ?? 'all_issues')
  const { isStarred, star, unstar } = actions.sidebar
  return (
    <>
      <DropdownMenuRadioGroup value={activeView?.id ?? PAGE} onValueChange={(id: string) => onSelect(id || null)}>
        <DropdownMenuRadioItem value={PAGE}>
          <Layers />
          {title}
        </DropdownMenuRadioItem>
        {isWorkspace &&
          builtins.map((key) => {
            const Icon = BUILTIN_VIEW_ICON[key]
            return (
              <DropdownMenuRadioItem key={key} value={key}>
                <Icon />
                {builtinLabel(key)}
              </DropdownMenuRadioItem>
            )
          })}
        {views.map(({ id, name }) => (
          <DropdownMenuRadioItem key={id} value={id}>
            <Layers />
            <span className="truncate">{name}</span>
          </DropdownMenuRadioItem>
        ))}
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
      <DropdownMenuItem onClick={onCreate}>
        <Plus />
        {t(($) => $.views.directory.new_view)}
      </DropdownMenuItem>
      {starId && (
        <StarItem starred={isStarred(starId)} onToggle={() => (isStarred(starId) ? unstar(starId) : star(starId))} />
      )}
      {saved && <SavedViewItems view={saved} actions={actions} onDelete={onDelete} />}
    </>
  )
}

interface SavedViewItemsProps {
  view: IssueView
  actions: IssueViewActions
  onDelete: (view: IssueView) => void
}

/**
 * Anyone who sees the menu can duplicate the view or copy its link, while renaming and deleting
 * depend on `canManage`. The visibility items make that check themselves, so they are rendered
 * without a condition here.
 */
function SavedViewItems({ view, actions, onDelete }: SavedViewItemsProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const canManage = actions.canManage(view)
  return (
    <>
      {canManage && (
        <DropdownMenuItem onClick={() => useIssueViewRenameStore.getState().start(view.id, 'header')}>
          <Pencil />
          {t(($) => $.views.rename_action)}
        </DropdownMenuItem>
      )}
      <DropdownMenuItem onClick={() => void actions.duplicate(view, 'header')}>
        <Copy />
        {t(($) => $.views.duplicate)}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={() => void actions.copyLink(issueViewTarget(ws, view, paths).href)}>
        <Link />
        {t(($) => $.views.copy_link)}
      </DropdownMenuItem>
      <ViewVisibilityMenuItems view={view} actions={actions} />
      {canManage && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={() => onDelete(view)}>
            <Trash2 />
            {t(($) => $.views.delete)}
          </DropdownMenuItem>
        </>
      )}
    </>
  )
}
