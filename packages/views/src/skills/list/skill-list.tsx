/*
 * Builds the skills page from the loaded skills and the view settings in the store. `useSkillRows`
 * turns raw skills into rows, then narrows them by scope, search and filters and sorts them.
 * `SkillList` hands the result to the shared collection page, together with the filter menu, row
 * menu and batch toolbar. A chosen creation method opens the dialog for it, and a created skill
 * leads to its detail page.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import {
  buildSkillRows,
  matchesSkillSearch,
  rowMatchesFilters,
  sortSkillRows,
} from '@quorvel/core/skills/skill-list.ts'
import { useSkillsViewStore } from '@quorvel/core/skills/skill-view-store.ts'
import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useMemo, useState } from 'react'
import { CollectionPage } from '../../layout/collection-list/collection-page.tsx'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { CreateSkillDialog } from '../import/create-skill-dialog.tsx'
import { useSkillSurroundings } from '../use-skill-surroundings.ts'
import { SkillBatchToolbar } from './skill-batch-toolbar.tsx'
import { SkillCreateMenu, type SkillCreateMethod } from './skill-create-menu.tsx'
import { SkillFilterMenu } from './skill-filter-menu.tsx'
import { SkillRowActions } from './skill-row-actions.tsx'
import { SkillsIntro } from './skills-intro.tsx'
import { useSkillColumns } from './use-skill-columns.tsx'

/**
 * Kept in the component's state and not in the view store, so it starts at 'all' whenever the page
 * mounts.
 */
type Scope = 'all' | 'mine'

/**
 * Does its work in stages, each with its own memo, so typing a search doesn't rebuild the rows
 * from the raw data.
 */
function useSkillRows(scope: Scope) {
  const surroundings = useSkillSurroundings()
  const { wsId, agents, members, runtimes, userId, role } = surroundings
  const query = useQuery(skillListOptions(wsId))
  const view = useSkillsViewStore()
  const matches = useNameMatch()
  const { filters, search, sortField, sortDirection } = view
  // The empty fallback is created inside the memo. As a dependency, it would be a new array on
  // each render while the data is missing, and all later stages would run again.
  const all = useMemo(
    () => buildSkillRows(query.data ?? [], { agents, members, runtimes, userId, role }),
    [query.data, agents, members, runtimes, userId, role],
  )
  // Without a known user this is empty. The null check keeps a missing user from matching a skill
  // whose `created_by` is null as well.
  const mine = useMemo(() => all.filter(({ skill }) => userId !== null && skill.created_by === userId), [all, userId])
  const scoped = scope === 'mine' ? mine : all
  // A row has to pass both the search and the filters. Sorting comes last, so it handles just the
  // rows that are shown.
  const rows = useMemo(
    () =>
      sortSkillRows(
        scoped.filter((row) => matchesSkillSearch(row, search, matches) && rowMatchesFilters(row, filters)),
        sortField,
        sortDirection,
      ),
    [scoped, search, matches, filters, sortField, sortDirection],
  )
  // The counts are taken before search and filters: with 3 skills of which 1 is the user's, they
  // stay 3 and 1 whatever is typed. `scoped` is returned next to `rows` because the filter menu
  // needs the rows that the filters hide.
  return { ...surroundings, query, view, counts: { all: all.length, mine: mine.length }, scoped, rows }
}

/** The list of the workspace's skills. */
export function SkillList() {
  const { t } = useT('skills')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const [scope, setScope] = useState<Scope>('all')
  const { query, view, counts, scoped, rows, context, hasFailed } = useSkillRows(scope)
  const columns = useSkillColumns()
  // Set by the menu in the header and by the one in the introduction. Undefined means that no
  // dialog is mounted, so each opening starts with fresh state.
  const [method, setMethod] = useState<SkillCreateMethod>()

  // The introduction requires loaded data with no skills in it. While the query is loading or has
  // failed without data, `query.data?.length` is undefined and not 0, so the page doesn't claim
  // that the workspace is empty.
  return (
    <CollectionPage
      icon={ROUTE_ICON_COMPONENTS.BookOpenText}
      scopes={{
        value: scope,
        options: (['all', 'mine'] as const).map((value) => ({
          value,
          label: t(($) => $.page.scopes[value].label),
          count: counts[value],
        })),
        onChange: setScope,
      }}
      view={view}
      filterMenu={<SkillFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} rows={scoped} />}
      searchLabel={t(($) => $.page.search)}
      createButton={<SkillCreateMenu onCreate={setMethod} />}
      query={query}
      failure={{
        title: t(($) => $.page.list_error.title),
        defaultText: t(($) => $.page.list_error.fallback),
        retryLabel: t(($) => $.page.list_error.retry),
      }}
      notice={hasFailed && <IncompleteRows />}
      intro={query.data?.length === 0 && <SkillsIntro onCreate={setMethod} />}
      list={{
        columns,
        rows,
        // The skill's id stays the same when the rows are sorted or filtered, which an index
        // wouldn't.
        getRowId: ({ skill }) => skill.id,
        getRowHref: ({ skill }) => paths.skillDetail(skill.id),
        getRowTitle: ({ skill }) => skill.name,
        // Rows and batch toolbar get the same `context`, so their actions work with the same
        // surroundings.
        rowMenu: (row) => <SkillRowActions row={row} context={context} />,
        scrollKey: 'skills',
      }}
      noMatches={({ search, hasFilters }) => ({
        title: t(($) => $.page.no_matches.title),
        description: search
          ? t(($) => $.page.no_matches.with_query, {
              query: search,
              filterSuffix: hasFilters ? t(($) => $.page.no_matches.with_query_filter_suffix) : '',
            })
          : hasFilters && t(($) => $.page.no_matches.filter_only),
      })}
      batchToolbar={(selected, onClear) => <SkillBatchToolbar rows={selected} context={context} onClear={onClear} />}
    >
      {method && (
        <CreateSkillDialog
          method={method}
          onClose={() => setMethod(undefined)}
          onCreated={({ id }) => push(paths.skillDetail(id))}
        />
      )}
    </CollectionPage>
  )
}

/** Tells that agents, people or runtimes are missing in the rows, because they couldn't be loaded. */
function IncompleteRows() {
  const { t } = useT('skills')
  return (
    <div
      role="status"
      className="flex flex-none items-center gap-2 border-b border-border bg-warning-wash px-4 py-2 text-label font-normal"
    >
      <TriangleAlert size={16} aria-hidden className="flex-none text-warning" />
      {t(($) => $.page.supporting_data_warning)}
    </div>
  )
}
