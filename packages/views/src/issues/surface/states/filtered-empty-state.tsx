import { issueViewDefinitionFromState, sameFilterMeaning } from '@quorvel/core/issue-views/view-definition.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FunnelX } from 'lucide-react'
import { CollectionPageState } from '../../../layout/collection-list/collection-page-state.tsx'
import { useViewBaseline, useViewStore, useViewStoreApi } from '../context/view-store.tsx'

/** Whether the page has no filters except those that define its built-in view. */
const isAtBaseline = (state: IssueViewState, { raw }: IssueViewBaseline) =>
  state.dateFilter === null &&
  sameFilterMeaning(issueViewDefinitionFromState(state).query, issueViewDefinitionFromState({ ...state, ...raw }).query)

/**
 * The empty state for a page whose filters hide all issues. Offers to clear the filters, except those that define a
 * built-in view.
 */
export function FilteredEmptyState() {
  const { t } = useT('issues')
  const store = useViewStoreApi()
  const baseline = useViewBaseline()
  const hasNothingToClear = useViewStore((state) => baseline !== null && isAtBaseline(state, baseline))
  return (
    <CollectionPageState
      icon={FunnelX}
      size="compact"
      className="flex-1"
      title={
        hasNothingToClear && baseline?.unread
          ? t(($) => $.filtered_empty.unread_title)
          : t(($) => $.filtered_empty.title)
      }
      actions={
        !hasNothingToClear && (
          <Button variant="outline" size="sm" onClick={() => store.getState().clearFilters(baseline)}>
            {t(($) => $.filtered_empty.clear_button)}
          </Button>
        )
      }
    />
  )
}
