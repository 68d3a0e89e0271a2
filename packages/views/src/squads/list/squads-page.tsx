import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { canManageSquad, filterSquads, sortSquads, squadsInScope } from '@quorvel/core/squads/squad-rows.ts'
import { SQUAD_SCOPES, useSquadsViewStore } from '@quorvel/core/squads/squads-view-store.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { UsersRound } from 'lucide-react'
import { useMemo } from 'react'
import { CollectionDisplayMenu } from '../../layout/collection-list/collection-display-menu.tsx'
import { countActiveFilterDimensions } from '../../layout/collection-list/collection-filter-menu.tsx'
import {
  CollectionCreateButton,
  CollectionResetButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import { CollectionPageHeader, CollectionScopeItems } from '../../layout/collection-list/collection-page-header.tsx'
import { LoadFailed, CollectionNoMatches } from '../../layout/collection-list/collection-page-state.tsx'
import { viewSort } from '../../layout/collection-list/view-sort.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { SquadFilterMenu } from './squad-filter-menu.tsx'
import { SquadRowActions } from './squad-row-actions.tsx'
import { SquadsIntro } from './squads-intro.tsx'
import { useSquadColumns } from './use-squad-columns.tsx'

const none: never[] = []

function useSquadRows() {
  const ws = useWorkspaceId()
  const view = useSquadsViewStore()
  const { filters, sortField, sortDirection } = view
  // A scope that was stored by another version may not exist.
  const scope = SQUAD_SCOPES.find((name) => name === view.scope) ?? 'all'
  const query = useQuery(squadListOptions(ws))
  const { data: squads = none } = query
  const { userId, role } = useCurrentMember(ws)
  const isAdmin = isAdminRole(role)
  const scoped = useMemo(() => squadsInScope(squads, scope, userId), [squads, scope, userId])
  const rows = useMemo(
    () => sortSquads(filterSquads(scoped, filters), sortField, sortDirection),
    [scoped, filters, sortField, sortDirection],
  )
  return {
    query,
    view,
    scope,
    scoped,
    rows,
    countOf: (name: (typeof SQUAD_SCOPES)[number]) => squadsInScope(squads, name, userId).length,
    canManage: (squad: Squad) => canManageSquad(squad, { userId, isAdmin }),
    isEmpty: query.isSuccess && squadsInScope(squads, 'all', userId).length === 0,
  }
}

/** The list of the workspace's squads. */
export function SquadsPage() {
  const { t } = useT('squads')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const openModal = useModalStore((state) => state.open)
  const { data: agents = none } = useQuery(agentListOptions(ws))
  const { data: members = none } = useQuery(memberListOptions(ws))
  const { query, view, scope, scoped, rows, countOf, canManage, isEmpty } = useSquadRows()
  const columns = useSquadColumns(agents, members)
  const create = () => openModal('create-squad')

  const scopes = SQUAD_SCOPES.map((value) => ({ value, label: t(($) => $.scope[value]), count: countOf(value) }))
  const title = t(($) => $.scope[scope])
  const hasFilters = countActiveFilterDimensions(view.filters) > 0
  const sort = viewSort(view)
  return (
    <div className="relative flex h-full flex-col">
      <CollectionPageHeader
        icon={UsersRound}
        title={title}
        menu={<CollectionScopeItems value={scope} options={scopes} onChange={view.setScope} />}
        tools={
          <>
            <SquadFilterMenu
              filters={view.filters}
              onToggleFilter={view.toggleFilter}
              squads={scoped}
              agents={agents}
              members={members}
            />
            {hasFilters && <CollectionResetButton onClick={view.clearFilters} />}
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
            <CollectionCreateButton label={t(($) => $.page.new_button)} onClick={create} />
          </>
        }
      />
      {query.isError && !query.data ? (
        <ListFailure error={query.error} onRetry={() => void query.refetch()} />
      ) : isEmpty ? (
        <SquadsIntro onCreate={create} />
      ) : (
        <CollectionList
          label={title}
          columns={columns}
          hiddenColumns={view.hiddenColumns}
          rows={rows}
          loading={query.isPending}
          getRowId={({ id }) => id}
          getRowHref={({ id }) => paths.squadDetail(id)}
          getRowTitle={({ name }) => name}
          {...(rows.some(canManage) && {
            rowMenu: (squad: Squad) => canManage(squad) && <SquadRowActions squad={squad} />,
          })}
          sort={sort}
          scrollKey="squads"
          empty={
            <CollectionNoMatches
              title={t(($) => $.page.no_matches)}
              description={hasFilters && t(($) => $.page.empty_no_match)}
              hasFilters={hasFilters}
              onReset={view.clearFilters}
            />
          }
        />
      )}
    </div>
  )
}

function ListFailure({ error, onRetry }: { error: unknown; onRetry: () => void }) {
  const { t } = useT('squads')
  const failureText = useFailureText()
  return (
    <LoadFailed
      className="flex-1"
      title={t(($) => $.page.load_failed)}
      description={failureText(error)}
      retryLabel={t(($) => $.page.try_again)}
      onRetry={onRetry}
    />
  )
}
