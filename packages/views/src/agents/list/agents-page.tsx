import type { AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import { AGENT_SCOPES, type AgentScope } from '@quorvel/core/agents/agents-view-store.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Bot } from 'lucide-react'
import { useState } from 'react'
import { CollectionDisplayMenu } from '../../layout/collection-list/collection-display-menu.tsx'
import { countActiveFilterDimensions } from '../../layout/collection-list/collection-filter-menu.tsx'
import {
  CollectionCreateButton,
  CollectionResetButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '../../layout/collection-list/collection-list.tsx'
import { CollectionPageHeader, CollectionScopeItems } from '../../layout/collection-list/collection-page-header.tsx'
import { LoadFailed, CollectionNoMatches } from '../../layout/collection-list/collection-page-state.tsx'
import { CollectionSearch } from '../../layout/collection-list/collection-search.tsx'
import { viewSort } from '../../layout/collection-list/view-sort.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { AgentBatchToolbar } from './agent-batch-toolbar.tsx'
import { AgentListFilterMenu } from './agent-list-filter-menu.tsx'
import { AgentRowActions } from './agent-row-actions.tsx'
import { AgentSetupChecklist } from './agent-setup-checklist.tsx'
import { AgentsIntro } from './agents-intro.tsx'
import { useAgentColumns } from './use-agent-columns.tsx'
import { useAgentRows } from './use-agent-rows.ts'

const rowMenu = ({ agent, presence, canManage }: AgentListRow) => (
  <AgentRowActions agent={agent} presence={presence} canManage={canManage} />
)

export function AgentsPage() {
  const { t } = useT('agents')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const { query, view, scope, scoped, rows, counts, members, userId, isLoading, isEmpty, hasRuntime } = useAgentRows()
  const columns = useAgentColumns()
  const [selectedIds, setSelectedIds] = useState<Set<string>>(() => new Set())

  const scopes = AGENT_SCOPES.map((value) => ({
    value,
    label: t(($) => $.page.scope_title[value]),
    count: counts.get(value),
  }))
  const title = t(($) => $.page.scope_title[scope])
  const hasFilters = countActiveFilterDimensions(view.filters) > 0
  const search = view.search.trim()
  const reset = () => {
    view.clearFilters()
    view.setSearch('')
  }
  const create = () => push(paths.newAgent())
  const sort = viewSort(view)
  return (
    <div className="relative flex h-full flex-col">
      <CollectionPageHeader
        icon={Bot}
        title={title}
        menu={<CollectionScopeItems value={scope} options={scopes} onChange={view.setScope} />}
        tools={
          <>
            <AgentListFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} allRows={scoped} />
            <CollectionSearch label={t(($) => $.page.search)} value={view.search} onChange={view.setSearch} />
            {(hasFilters || search) && <CollectionResetButton onClick={reset} />}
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
            <CollectionCreateButton label={t(($) => $.page.new_agent)} onClick={create} />
          </>
        }
      />
      {query.isLoadingError ? (
        <ListError listError={query.error} onRetry={() => void query.refetch()} />
      ) : isEmpty ? (
        <AgentsIntro
          onCreate={create}
          checklist={
            hasRuntime !== undefined && <AgentSetupChecklist hasRuntime={hasRuntime} runtimesHref={paths.runtimes()} />
          }
        />
      ) : (
        <CollectionList
          label={title}
          columns={columns}
          hiddenColumns={view.hiddenColumns}
          rows={rows}
          loading={isLoading}
          getRowId={({ agent }) => agent.id}
          getRowHref={({ agent }) => paths.agentDetail(agent.id)}
          getRowTitle={({ agent }) => agent.name}
          rowMenu={rowMenu}
          sort={sort}
          selection={{ selectedIds, onChange: setSelectedIds, getLabel: ({ agent }) => agent.name }}
          scrollKey="agents"
          empty={
            <CollectionNoMatches
              title={t(($) => $.no_matches.title)}
              description={<NoMatchReason scope={scope} search={search} hasFilters={hasFilters} />}
              hasFilters={hasFilters}
              hasSearch={search !== ''}
              onReset={reset}
            />
          }
        />
      )}
      <AgentBatchToolbar
        rows={rows.filter(({ agent }) => selectedIds.has(agent.id))}
        members={members}
        currentUserId={userId}
        onClear={() => setSelectedIds(new Set())}
      />
    </div>
  )
}

interface NoMatchReasonProps {
  scope: AgentScope
  search: string
  hasFilters: boolean
}

/** Explains why the list is empty, for example because no agent matches the search or the filters. */
function NoMatchReason({ scope, search: query, hasFilters }: NoMatchReasonProps) {
  const { t } = useT('agents')
  if (!query) {
    if (scope === 'archived') return t(($) => $.no_matches.no_archived)
    return hasFilters && t(($) => $.no_matches.no_filter_match)
  }
  if (scope === 'archived') return t(($) => $.no_matches.search_archived, { query })
  return hasFilters
    ? t(($) => $.no_matches.search_active_filtered, { query })
    : t(($) => $.no_matches.search_active, { query })
}

function ListError({ listError, onRetry }: { listError: unknown; onRetry: () => void }) {
  const { t } = useT('agents')
  const failureText = useFailureText()
  return (
    <LoadFailed
      className="flex-1"
      title={t(($) => $.page.list_load_failed)}
      description={failureText(
        listError,
        t(($) => $.page.list_load_failed_default),
      )}
      retryLabel={t(($) => $.page.try_again)}
      onRetry={onRetry}
    />
  )
}
