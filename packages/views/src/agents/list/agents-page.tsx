import type { AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import { AGENT_SCOPES, type AgentScope } from '@quorvel/core/agents/agents-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Bot } from 'lucide-react'
import { CollectionCreateButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionPage } from '../../layout/collection-list/collection-page.tsx'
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
  const { query, view, scope, scoped, rows, counts, members, userId, isLoading, areRunsKnown, isEmpty, hasRuntime } =
    useAgentRows()
  const columns = useAgentColumns(areRunsKnown)
  const create = () => push(paths.newAgent())
  return (
    <CollectionPage
      icon={Bot}
      scopes={{
        value: scope,
        options: AGENT_SCOPES.map((value) => ({
          value,
          label: t(($) => $.page.scope_title[value]),
          count: counts.get(value),
        })),
        onChange: view.setScope,
      }}
      view={view}
      filterMenu={<AgentListFilterMenu filters={view.filters} onToggleFilter={view.toggleFilter} allRows={scoped} />}
      searchLabel={t(($) => $.page.search)}
      createButton={<CollectionCreateButton label={t(($) => $.page.new_agent)} onClick={create} />}
      query={query}
      failure={{
        title: t(($) => $.page.list_load_failed),
        defaultText: t(($) => $.page.list_load_failed_default),
        retryLabel: t(($) => $.page.try_again),
      }}
      intro={
        isEmpty && (
          <AgentsIntro
            onCreate={create}
            checklist={
              hasRuntime !== undefined && (
                <AgentSetupChecklist hasRuntime={hasRuntime} runtimesHref={paths.runtimes()} />
              )
            }
          />
        )
      }
      list={{
        columns,
        rows,
        loading: isLoading,
        getRowId: ({ agent }) => agent.id,
        getRowHref: ({ agent }) => paths.agentDetail(agent.id),
        getRowTitle: ({ agent }) => agent.name,
        rowMenu,
        scrollKey: 'agents',
      }}
      noMatches={(narrowing) => ({
        title: t(($) => $.no_matches.title),
        description: <NoMatchReason scope={scope} {...narrowing} />,
      })}
      batchToolbar={(selected, onClear) => (
        <AgentBatchToolbar rows={selected} members={members} currentUserId={userId} onClear={onClear} />
      )}
    />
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
