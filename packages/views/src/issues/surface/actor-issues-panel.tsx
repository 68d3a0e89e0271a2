import { actorIssuesViewStore, type ActorIssueRelation } from '@quorvel/core/issues/stores/actor-issues-view-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SearchField } from '@quorvel/ui/components/search-field.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { List } from 'lucide-react'
import { useMemo, useState } from 'react'
import { CollectionNoMatches, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { SCOPE_VALUES } from '../actor-issue-scopes.ts'
import { IssueDisplayControls } from '../display/issue-display-controls.tsx'
import { FilterChipsBar } from '../filters/chips/filter-chips-bar.tsx'
import { ViewRefreshIndicator } from '../saved-views/view-refresh-indicator.tsx'
import type { IssuePageContext } from './issue-surface-content.tsx'
import { IssueSurface } from './issue-surface.tsx'

const modes = ['list'] as const

interface ActorIssuesPanelProps {
  actorType: 'agent' | 'member'
  actorId: string
}

/** Searchable list of the issues that a person, agent or squad is assigned to or has created. */
export function ActorIssuesPanel({ actorType, actorId }: ActorIssuesPanelProps) {
  const { t } = useT('issues')
  const { scope: relation, setScope } = actorIssuesViewStore()
  const [search, setSearch] = useState('')
  const scope = useMemo(
    () => ({ type: 'actor', actorType, actorId, relation }) as const,
    [actorType, actorId, relation],
  )
  return (
    <IssueSurface
      scope={scope}
      modes={modes}
      batchToolbar="always"
      search={search}
      renderHeader={(page) => (
        <ActorIssuesHeader
          page={page}
          search={search}
          onSearchChange={setSearch}
          relation={relation}
          onRelationChange={setScope}
        />
      )}
      renderEmpty={() =>
        search.trim() ? (
          <CollectionNoMatches
            title={t(($) => $.actor_issues.search_empty)}
            className="flex-1"
            hasSearch
            onReset={() => setSearch('')}
          />
        ) : (
          <CollectionPageState icon={List} className="flex-1" title={t(($) => $.actor_issues.empty[relation].title)} />
        )
      }
    />
  )
}

interface ActorIssuesHeaderProps {
  page: IssuePageContext
  search: string
  onSearchChange: (search: string) => void
  relation: ActorIssueRelation
  onRelationChange: (relation: ActorIssueRelation) => void
}

function ActorIssuesHeader({
  page: { controller, issues },
  search,
  onSearchChange,
  relation,
  onRelationChange,
}: ActorIssuesHeaderProps) {
  const { t } = useT('issues')
  return (
    <>
      <div className="flex min-h-12 flex-none flex-wrap items-center gap-2 px-4 py-2">
        <SearchField
          label={t(($) => $.actor_issues.search_placeholder)}
          value={search}
          onValueChange={onSearchChange}
          className="h-(--button-height-sm) w-56"
        />
        {SCOPE_VALUES.map((value) => (
          <TooltipHint key={value} side="bottom" label={t(($) => $.actor_issues.scope[value].description)}>
            <Button
              variant="outline"
              size="sm"
              aria-pressed={relation === value}
              className={cn(relation === value && 'bg-surface-selected')}
              onClick={() => onRelationChange(value)}
            >
              {t(($) => $.actor_issues.scope[value].label)}
            </Button>
          </TooltipHint>
        ))}
        <span className="ml-auto flex items-center gap-1">
          <IssueDisplayControls
            modes={modes}
            hideViewToggle
            iconOnly
            scopedIssues={issues}
            facetCountsExact={false}
            tableFacetCounts={controller.tableFacetCounts}
            onTableFacetChange={controller.setActiveTableFacet}
          />
          <ViewRefreshIndicator active={controller.isRefreshing} />
        </span>
      </div>
      <FilterChipsBar />
    </>
  )
}
