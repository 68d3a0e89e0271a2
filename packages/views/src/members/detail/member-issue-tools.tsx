/*
 * Draws the header controls of a member's issue list: the filter menu, a reset button, the display
 * options and the refresh sign. The filters live in the view store, while the relation comes in as
 * a prop and goes out through `onScopeChange`. The count and the reset button bring the two
 * together, so both have to take the relation into account.
 */
import { getActiveFilterCount } from '@quorvel/core/issues/filters/active-filter-count.ts'
import type { ActorIssueRelation } from '@quorvel/core/issues/stores/actor-issues-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SCOPE_VALUES } from '../../issues/actor-issue-scopes.ts'
import { IssueDisplayControls } from '../../issues/display/issue-display-controls.tsx'
import { IssueFilterMenu } from '../../issues/filters/menu/issue-filter-menu.tsx'
import { ScopeSub } from '../../issues/saved-views/view-menu-items.tsx'
import { ViewRefreshIndicator } from '../../issues/saved-views/view-refresh-indicator.tsx'
import { useViewStore } from '../../issues/surface/context/view-store.tsx'
import type { IssueSurfaceController } from '../../issues/surface/controller/issue-surface-controller.ts'
import {
  CollectionFilterButton,
  CollectionResetButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'

/**
 * Kept outside the component, so the array is the same one on each render.
 */
const modes = ['list'] as const

/**
 * The relation is controlled by the caller: a choice in the menu is only reported, and shows once
 * it comes back as `relation`.
 */
interface MemberIssueToolsProps {
  controller: IssueSurfaceController
  relation: ActorIssueRelation
  onScopeChange: (relation: ActorIssueRelation) => void
}

/** The filters and display options for a member's issues. Any relation except the first one counts as a filter. */
export function MemberIssueTools({ controller, relation, onScopeChange }: MemberIssueToolsProps) {
  const { t } = useT('members')
  const { t: ofIssues } = useT('issues')
  const filterCount = useViewStore((state) => getActiveFilterCount(state))
  const clearFilters = useViewStore((state) => state.clearFilters)
  // This also marks the relation's entry in the menu as active.
  const isNarrowed = relation !== 'assigned'
  // One priority filter with a relation other than `assigned` gives 1 + 1 = 2. At 0 the reset
  // button is not rendered.
  const count = filterCount + (isNarrowed ? 1 : 0)
  return (
    <>
      <IssueFilterMenu
        align="end"
        freezeAnchor
        trigger={<CollectionFilterButton count={count} />}
        facetCountsExact={false}
        tableFacetCounts={controller.tableFacetCounts}
        onTableFacetChange={controller.setActiveTableFacet}
        leadingSections={
          <ScopeSub
            label={t(($) => $.detail.relation)}
            value={relation}
            options={SCOPE_VALUES.map((value) => ({
              value,
              label: ofIssues(($) => $.actor_issues.scope[value].label),
            }))}
            onChange={onScopeChange}
            active={isNarrowed}
          />
        }
      />
      {count > 0 && (
        <CollectionResetButton
          onClick={() => {
            // The relation is held by the caller and not among the filters counted above, so it is
            // put back by a call of its own. Otherwise it would keep the count at 1 and the button
            // in place.
            clearFilters()
            onScopeChange('assigned')
          }}
        />
      )}
      <IssueDisplayControls modes={modes} hideViewToggle hideFilter iconOnly />
      <ViewRefreshIndicator active={controller.isRefreshing} />
    </>
  )
}
