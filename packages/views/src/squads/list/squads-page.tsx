/*
 * Shows the workspace's squads in a table that can be narrowed by scope and filters and sorted. A
 * hook reads the stored view settings and the squad list, then applies scope, filters and sorting
 * in that order; the page hands the results to the shared collection layout. Agents and members
 * are loaded separately and serve to name leaders and creators. The header button and the empty
 * state open the same creation dialog.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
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
import { CollectionCreateButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionPage } from '../../layout/collection-list/collection-page.tsx'
import { useModalStore } from '../../modals/modal-store.ts'
import { SquadFilterMenu } from './squad-filter-menu.tsx'
import { SquadRowActions } from './squad-row-actions.tsx'
import { SquadsIntro } from './squads-intro.tsx'
import { useSquadColumns } from './use-squad-columns.tsx'

/**
 * One shared empty list keeps the reference stable while data is missing, so the memos that depend
 * on it are not recomputed on every render. Its never[] type lets it stand in for squads, agents
 * and members alike.
 */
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
  // Kept apart from the filtered rows because the filter menu needs the squads before filtering;
  // otherwise choosing one leader would remove the others from the menu.
  const scoped = useMemo(() => squadsInScope(squads, scope, userId), [squads, scope, userId])
  const rows = useMemo(
    () => sortSquads(filterSquads(scoped, filters), sortField, sortDirection),
    [scoped, filters, sortField, sortDirection],
  )
  // isEmpty waits for a successful query, so neither loading nor a failed request is taken for an
  // empty workspace. It looks at the scope 'all', so a narrower scope or a filter without matches
  // does not bring up the intro.
  return {
    query,
    view,
    scope,
    scoped,
    rows,
    // Counts from the full list, not from the current scope, so each scope's number stays right
    // whichever one is selected. Filters do not affect it.
    countOf: (name: (typeof SQUAD_SCOPES)[number]) => squadsInScope(squads, name, userId).length,
    // Decides per squad whether its row gets a menu. The page passes no menu at all if this is
    // false for all visible rows.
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
  // Only opens the dialog by its registered name; the form and the request belong to the dialog.
  const create = () => openModal('create-squad')

  return (
    <CollectionPage
      icon={UsersRound}
      scopes={{
        value: scope,
        options: SQUAD_SCOPES.map((value) => ({ value, label: t(($) => $.scope[value]), count: countOf(value) })),
        onChange: view.setScope,
      }}
      view={view}
      filterMenu={
        <SquadFilterMenu
          filters={view.filters}
          onToggleFilter={view.toggleFilter}
          squads={scoped}
          agents={agents}
          members={members}
        />
      }
      createButton={<CollectionCreateButton label={t(($) => $.page.new_button)} onClick={create} />}
      query={query}
      failure={{ title: t(($) => $.page.load_failed), retryLabel: t(($) => $.page.try_again) }}
      intro={isEmpty && <SquadsIntro onCreate={create} />}
      list={{
        columns,
        rows,
        // The id identifies a row because names may repeat and a position changes with sorting.
        getRowId: ({ id }) => id,
        getRowHref: ({ id }) => paths.squadDetail(id),
        getRowTitle: ({ name }) => name,
        rowMenu: rows.some(canManage) ? (squad) => canManage(squad) && <SquadRowActions squad={squad} /> : undefined,
        scrollKey: 'squads',
      }}
      noMatches={({ hasFilters }) => ({
        title: t(($) => $.page.no_matches),
        description: hasFilters && t(($) => $.page.empty_no_match),
      })}
    />
  )
}
