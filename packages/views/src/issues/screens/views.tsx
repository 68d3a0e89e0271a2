/*
 * Lists built-in and saved issue views in one table, with a scope menu that switches between four
 * prepared row lists. `useViewRows` builds all the lists at once, so that the menu can show a
 * count for each scope, and `useViewColumns` turns a row into cells. Opening a row first records
 * which view is meant, then relies on the link from `hrefOf`. Creating, duplicating, sharing,
 * starring and deleting go through the one `actions` object that the page hands down, while the
 * page itself only remembers which view the delete dialog is about.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import {
  BUILTIN_VIEW_KEYS,
  builtinViewItemId,
  type BuiltinViewKey,
  savedViewItemId,
} from '@quorvel/core/issue-views/builtin-views.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import { issueViewSeedDefinition } from '@quorvel/core/issue-views/view-definition.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { issueViewFilterCount } from '@quorvel/core/issues/surface/sidebar/view-request.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useActiveIssueViewStore, WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Copy, Layers, Link, Plus, Star, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionEmptyValue, CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import { CollectionCreateButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import { CollectionPageHeader, CollectionScopeItems } from '../../layout/collection-list/collection-page-header.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { CollectionRowMenu } from '../../layout/collection-list/collection-row-menu.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { BUILTIN_VIEW_ICON, useBuiltinViewLabel } from '../saved-views/builtin-view-names.ts'
import { DeleteViewDialog } from '../saved-views/delete-view-dialog.tsx'
import { useBuiltinViewNavigation } from '../saved-views/use-builtin-view-navigation.ts'
import { type IssueViewActions, useIssueViewActions } from '../saved-views/use-issue-view-actions.ts'
import { ViewVisibilityMenuItems } from '../saved-views/view-visibility-menu-items.tsx'

/**
 * The `id` is built by `builtinViewItemId` or `savedViewItemId`, not taken directly from the view.
 * It identifies the row in the list and is also the key for starring. Code that needs the saved
 * view's own ID must use `view.id`.
 */
type Row =
  | { kind: 'builtin'; id: string; key: BuiltinViewKey; name: string }
  | { kind: 'view'; id: string; name: string; view: IssueView }

/**
 * The order is that of the scope menu. Each value also selects a list from `useViewRows` and a
 * label named `scope_` plus the value, so a new scope needs both.
 */
const SCOPES = ['all', 'builtin', 'mine', 'shared'] as const
type Scope = (typeof SCOPES)[number]

/**
 * A shared constant, because a fresh `[]` as default would change on each render and defeat the
 * memo in `useViewRows` while the query has no data.
 */
const noViews: IssueView[] = []

/** Built-in views come first, then the saved ones by name. */
function useViewRows(): Record<Scope, Row[]> {
  const ws = useWorkspaceId()
  const locale = useLocale()
  const builtinLabel = useBuiltinViewLabel()
  const { userId } = useCurrentMember(ws)
  // Until the query delivers data, the lists contain just the built-in views.
  const { data: views = noViews } = useQuery(issueViewEverywhereOptions(ws))
  return useMemo(() => {
    const builtin = BUILTIN_VIEW_KEYS.map((key): Row => ({
      kind: 'builtin',
      id: builtinViewItemId(key),
      key,
      name: builtinLabel(key),
    }))
    // `toSorted` returns a new array. Sorting in place would mutate the data in the query cache,
    // which other components may be using. Comparing with the locale puts accented letters where
    // readers of that language expect them.
    const sorted = views.toSorted((one, other) => one.name.localeCompare(other.name, locale))
    const rowsOf = (list: readonly IssueView[]) =>
      list.map((view): Row => ({ kind: 'view', id: savedViewItemId(view.id), name: view.name, view }))
    // The lists overlap, so the counts don't add up to the total. With two own views, one of them
    // visible to the workspace, and one workspace view of someone else, "mine" has 2 rows,
    // "shared" has 2, and "all" has 3 plus the built-in ones. Filtering the sorted list keeps the
    // name order in each.
    return {
      all: [...builtin, ...rowsOf(sorted)],
      builtin,
      mine: rowsOf(sorted.filter(({ owner_id }) => owner_id === userId)),
      shared: rowsOf(sorted.filter(({ visibility }) => visibility === 'workspace')),
    }
  }, [views, builtinLabel, locale, userId])
}

/** The page that lists all views that the signed-in person can open. */
export default function AllViewsPage() {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const actions = useIssueViewActions()
  const builtins = useBuiltinViewNavigation()
  const rows = useViewRows()
  const columns = useViewColumns(actions)
  const [scope, setScope] = useState<Scope>('all')
  // Set by a row's delete item and passed to the dialog, which resets it to null on closing. The
  // removal itself runs from the dialog's confirmation.
  const [deleting, setDeleting] = useState<IssueView | null>(null)

  // Counts come from the complete lists, so they don't depend on which scope is selected.
  const options = SCOPES.map((value) => ({
    value,
    label: t(($) => $.views.directory[`scope_${value}`]),
    count: rows[value].length,
  }))
  const newView = t(($) => $.views.directory.new_view)
  // Used by both the header button and the empty state. The new view belongs to the workspace
  // scope and starts from an empty seed definition, whichever scope is selected in the menu.
  const create = () =>
    void actions.create({
      scope: WORKSPACE_SCOPE,
      scopeVariant: null,
      definition: issueViewSeedDefinition({}),
      renameIn: 'header',
    })
  // Used for opening a row and also for the row menu's "copy link", so both lead to the same
  // address.
  const hrefOf = (row: Row) =>
    row.kind === 'builtin' ? builtins.hrefFor(row.key) : issueViewTarget(ws, row.view, paths).href

  return (
    <div className="flex h-full flex-col">
      <CollectionPageHeader
        icon={Layers}
        title={options.find(({ value }) => value === scope)?.label ?? ''}
        menu={<CollectionScopeItems value={scope} options={options} onChange={setScope} />}
        actions={<CollectionCreateButton label={newView} onClick={create} />}
      />
      <CollectionList
        label={t(($) => $.views.directory.scope_all)}
        columns={columns}
        rows={rows[scope]}
        getRowId={({ id }) => id}
        getRowHref={hrefOf}
        getRowTitle={({ name }) => name}
        onRowNavigate={(row) => {
          // Built-in views have no stored record to activate, so their own navigation hook
          // prepares the switch.
          if (row.kind === 'builtin') return builtins.prepare(row.key)
          // The container key comes from the same target as the row's link, so the view is made
          // active for the page that the link opens. Deriving the two differently could activate
          // it for another page.
          const { containerKey } = issueViewTarget(ws, row.view, paths)
          // Reads the store directly, because this runs in an event handler and the page doesn't
          // need to re-render when the active view changes.
          return useActiveIssueViewStore.getState().setActive(containerKey, row.view.id)
        }}
        rowMenu={(row) =>
          row.kind === 'view' && (
            <ViewRowMenu view={row.view} href={hrefOf(row)} actions={actions} onDelete={() => setDeleting(row.view)} />
          )
        }
        scrollKey={`views-${scope}`}
        empty={
          <CollectionPageState
            icon={Layers}
            title={t(($) => $.views.directory.empty_title)}
            description={t(($) => $.views.directory.empty_description)}
            actions={
              <Button size="sm" onClick={create}>
                <Plus />
                {newView}
              </Button>
            }
          />
        }
      />
      <DeleteViewDialog
        view={deleting}
        onOpenChange={(open) => !open && setDeleting(null)}
        onConfirm={actions.remove}
      />
    </div>
  )
}

function useViewColumns(actions: IssueViewActions): CollectionColumn<Row>[] {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  // `select` narrows the result to the project array for this component. The empty default lets
  // `locationOf` run before the projects have loaded.
  const { data: projects = [] } = useQuery({ ...projectListOptions(ws), select: (list) => list.projects })
  const { data: members = [] } = useQuery(memberListOptions(ws))
  const { isStarred, star, unstar } = actions.sidebar

  // A project view shows the project's title, or a generic label while the projects are loading or
  // if the project isn't in the list. "my" has its own label, and the remaining scope types are
  // shown as all issues.
  const locationOf = ({ scope_type, scope_id }: IssueView): string => {
    if (scope_type === 'project')
      return projects.find(({ id }) => id === scope_id)?.title ?? t(($) => $.views.directory.location_project)
    return scope_type === 'my' ? t(($) => $.views.builtin.my_issues) : t(($) => $.views.builtin.all_issues)
  }
  /** Returns a cell renderer that leaves the cell empty for built-in views, which have no value in most columns. */
  const ofView = (render: (view: IssueView) => string | number) => (row: Row) =>
    (row.kind === 'view' && render(row.view)) || <CollectionEmptyValue />

  // `ofView` treats falsy results as no value, so a view without filters shows the empty
  // placeholder instead of 0. The visibility and owner columns don't use it, because they have a
  // text for built-in views as well.
  return [
    {
      key: 'name',
      header: t(($) => $.views.directory.col_name),
      cell: (row) => {
        // Saved views share one icon, while built-in ones are told apart by their key.
        const Icon = row.kind === 'builtin' ? BUILTIN_VIEW_ICON[row.key] : Layers
        return (
          <CollectionNameCell
            icon={<Icon size={16} className="flex-none text-muted-foreground" />}
            title={row.name}
            titleTooltip={row.name}
          />
        )
      },
    },
    { key: 'location', header: t(($) => $.views.directory.col_location), width: 150, cell: ofView(locationOf) },
    {
      key: 'filters',
      header: t(($) => $.views.directory.col_filters),
      width: 88,
      align: 'end',
      className: 'tabular-nums',
      cell: ofView(({ query }) => issueViewFilterCount(query)),
    },
    {
      key: 'visibility',
      header: t(($) => $.views.directory.col_visibility),
      width: 160,
      // Built-in views take the second branch together with workspace views, as they are there for
      // all members. Any other visibility of a saved view is shown as "only me".
      cell: (row) =>
        row.kind === 'view' && row.view.visibility !== 'workspace'
          ? t(($) => $.views.only_me)
          : t(($) => $.views.workspace_members),
    },
    {
      key: 'owner',
      header: t(($) => $.views.directory.col_owner),
      width: 160,
      cell: (row) => {
        if (row.kind === 'builtin') return t(($) => $.views.directory.owner_builtin)
        const { owner_id: id } = row.view
        // Stays undefined while the members are loading or when the owner isn't among them. The
        // cell is then blank, without an avatar or placeholder.
        const owner = members.find(({ user_id }) => user_id === id)
        return (
          owner && (
            <span className="flex min-w-0 items-center gap-2">
              <ActorAvatar actorType="member" actorId={id} size="xs" profileLink={false} />
              <span className="truncate">{owner.name}</span>
            </span>
          )
        )
      },
    },
    {
      key: 'star',
      width: 40,
      core: true,
      interactive: true,
      // Works on the row's `id`, so built-in and saved views are starred the same way. The label
      // names the action that a press would perform, while `aria-pressed` reports the current
      // state.
      cell: ({ id, name }) => {
        const starred = isStarred(id)
        return (
          <IconButton
            size="icon-xs"
            label={starred ? t(($) => $.views.directory.unstar, { name }) : t(($) => $.views.directory.star, { name })}
            aria-pressed={starred}
            onClick={() => (starred ? unstar(id) : star(id))}
          >
            <Star className={cn(starred ? 'fill-current text-foreground' : 'text-muted-foreground')} />
          </IconButton>
        )
      },
    },
  ]
}

/**
 * `href` is the one that the row itself opens. `onDelete` only asks for confirmation, so calling
 * it doesn't remove anything yet.
 */
interface ViewRowMenuProps {
  view: IssueView
  href: string
  actions: IssueViewActions
  onDelete: () => void
}

/**
 * Duplicating and copying the link are offered for each saved view. Deleting, with its separator,
 * appears only if `canManage` allows it for this view. Built-in rows don't get this menu at all,
 * since the page renders it for rows of kind "view".
 */
function ViewRowMenu({ view, href, actions, onDelete }: ViewRowMenuProps) {
  const { t } = useT('issues')
  return (
    <CollectionRowMenu label={t(($) => $.views.directory.row_actions, { name: view.name })} contentClassName="w-60">
      <DropdownMenuItem onClick={() => void actions.duplicate(view, 'header')}>
        <Copy />
        {t(($) => $.views.duplicate)}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={() => void actions.copyLink(href)}>
        <Link />
        {t(($) => $.views.copy_link)}
      </DropdownMenuItem>
      <ViewVisibilityMenuItems view={view} actions={actions} />
      {actions.canManage(view) && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={onDelete}>
            <Trash2 />
            {t(($) => $.views.delete)}
          </DropdownMenuItem>
        </>
      )}
    </CollectionRowMenu>
  )
}
