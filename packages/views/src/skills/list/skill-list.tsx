import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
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
import { CollectionDisplayMenu } from '../../layout/collection-list/collection-display-menu.tsx'
import { countActiveFilterDimensions } from '../../layout/collection-list/collection-filter-menu.tsx'
import { CollectionResetButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import { CollectionPageHeader, CollectionScopeItems } from '../../layout/collection-list/collection-page-header.tsx'
import { LoadFailed, CollectionNoMatches } from '../../layout/collection-list/collection-page-state.tsx'
import { CollectionSearch } from '../../layout/collection-list/collection-search.tsx'
import { viewSort } from '../../layout/collection-list/view-sort.ts'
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

type Scope = 'all' | 'mine'

function useSkillRows(scope: Scope) {
  const surroundings = useSkillSurroundings()
  const { wsId, agents, members, runtimes, userId, role } = surroundings
  const query = useQuery(skillListOptions(wsId))
  const view = useSkillsViewStore()
  const matches = useNameMatch()
  const { filters, search, sortField, sortDirection } = view
  const all = useMemo(
    () => buildSkillRows(query.data ?? [], { agents, members, runtimes, userId, role }),
    [query.data, agents, members, runtimes, userId, role],
  )
  const mine = useMemo(() => all.filter(({ skill }) => userId !== null && skill.created_by === userId), [all, userId])
  const scoped = scope === 'mine' ? mine : all
  const rows = useMemo(
    () =>
      sortSkillRows(
        scoped.filter((row) => matchesSkillSearch(row, search, matches) && rowMatchesFilters(row, filters)),
        sortField,
        sortDirection,
      ),
    [scoped, search, matches, filters, sortField, sortDirection],
  )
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
  const [selectedIds, setSelectedIds] = useState<Set<string>>(() => new Set())
  const [method, setMethod] = useState<SkillCreateMethod>()

  const scopes = (['all', 'mine'] as const).map((value) => ({
    value,
    label: t(($) => $.page.scopes[value].label),
    count: counts[value],
  }))
  const title = t(($) => $.page.scopes[scope].label)
  const hasFilters = countActiveFilterDimensions(view.filters) > 0
  const typed = view.search.trim()
  const reset = () => {
    view.clearFilters()
    view.setSearch('')
  }
  const sort = viewSort(view)
  const noMatchesText = typed
    ? t(($) => $.page.no_matches.with_query, {
        query: typed,
        filterSuffix: hasFilters ? t(($) => $.page.no_matches.with_query_filter_suffix) : '',
      })
    : hasFilters && t(($) => $.page.no_matches.filter_only)

  return (
    <div className="relative flex h-full flex-col">
      <CollectionPageHeader
        icon={ROUTE_ICON_COMPONENTS.BookOpenText}
        title={title}
        menu={<CollectionScopeItems value={scope} options={scopes} onChange={setScope} />}
        tools={
          <>
            <SkillFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} rows={scoped} />
            <CollectionSearch label={t(($) => $.page.search)} value={view.search} onChange={view.setSearch} />
            {(hasFilters || typed !== '') && <CollectionResetButton onClick={reset} />}
          </>
        }
        actions={
          <>
            <CollectionDisplayMenu
              columns={columns}
              hiddenColumns={view.hiddenColumns}
              onToggleColumn={view.toggleColumn}
              sort={sort}
            />
            <SkillCreateMenu onCreate={setMethod} />
          </>
        }
      />
      {query.isLoadingError ? (
        <ListFailure error={query.error} onRetry={() => void query.refetch()} />
      ) : (
        <>
          {hasFailed && (
            <div
              role="status"
              className="flex flex-none items-center gap-2 border-b border-border bg-warning-wash px-4 py-2 text-label font-normal"
            >
              <TriangleAlert size={16} aria-hidden className="flex-none text-warning" />
              {t(($) => $.page.supporting_data_warning)}
            </div>
          )}
          {query.data?.length === 0 ? (
            <SkillsIntro onCreate={setMethod} />
          ) : (
            <CollectionList
              label={title}
              columns={columns}
              hiddenColumns={view.hiddenColumns}
              rows={rows}
              loading={query.isPending}
              getRowId={({ skill }) => skill.id}
              getRowHref={({ skill }) => paths.skillDetail(skill.id)}
              getRowTitle={({ skill }) => skill.name}
              rowMenu={(row) => <SkillRowActions row={row} context={context} />}
              sort={sort}
              selection={{ selectedIds, onChange: setSelectedIds, getLabel: ({ skill }) => skill.name }}
              scrollKey="skills"
              empty={
                <CollectionNoMatches
                  title={t(($) => $.page.no_matches.title)}
                  description={noMatchesText}
                  hasFilters={hasFilters}
                  hasSearch={typed !== ''}
                  onReset={reset}
                />
              }
            />
          )}
          <SkillBatchToolbar
            rows={rows.filter(({ skill }) => selectedIds.has(skill.id))}
            context={context}
            onClear={() => setSelectedIds(new Set())}
          />
        </>
      )}
      {method && (
        <CreateSkillDialog
          method={method}
          onClose={() => setMethod(undefined)}
          onCreated={({ id }) => push(paths.skillDetail(id))}
        />
      )}
    </div>
  )
}

function ListFailure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const { t } = useT('skills')
  const failureText = useFailureText()
  return (
    <LoadFailed
      className="flex-1"
      title={t(($) => $.page.list_error.title)}
      description={failureText(
        error,
        t(($) => $.page.list_error.fallback),
      )}
      retryLabel={t(($) => $.page.list_error.retry)}
      onRetry={onRetry}
    />
  )
}
