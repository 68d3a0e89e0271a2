/*
 * Places the filter menu next to a popover with the display settings. The view mode is resolved
 * once, from the view store and the `modes` of the page, and then used for both the trigger icon
 * and `DisplayPanel`. Props that aren't used here go on to the filter menu.
 */
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import {
  CollectionDisplayButton,
  CollectionFilterButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { IssueFilterMenu, type IssueFilterMenuProps } from '../filters/menu/issue-filter-menu.tsx'
import { useViewStore } from '../surface/context/view-store.tsx'
import { DisplayPanel } from './display-panel.tsx'
import { VIEW_MODE_ICON } from './view-modes.ts'

interface IssueDisplayControlsProps extends Pick<
  IssueFilterMenuProps,
  'scopedIssues' | 'facetCountsExact' | 'tableFacetCounts' | 'onTableFacetChange'
> {
  /** The views that the page offers. */
  modes: readonly IssueViewMode[]
  /**
   * Also leaves the view icon out of the icon-only trigger, while the labelled button keeps it.
   */
  hideViewToggle?: boolean
  /** Set if the page renders the filter menu itself. */
  hideFilter?: boolean
  /** Shows the buttons without their labels. */
  iconOnly?: boolean
}

/** The buttons for filters and display settings in the header of an issue page. */
export function IssueDisplayControls({
  modes,
  hideViewToggle = false,
  hideFilter = false,
  iconOnly = false,
  ...filterMenu
}: IssueDisplayControlsProps) {
  const { t } = useT('issues')
  const stored = useViewStore((state) => state.viewMode)
  // Replaces a stored mode that the page doesn't offer, without changing the store. With `gantt`
  // stored and the modes `board` and `list`, the result is `board`. An empty `modes` gives `list`.
  const viewMode = modes.includes(stored) ? stored : (modes[0] ?? 'list')
  const Icon = VIEW_MODE_ICON[viewMode]
  return (
    <>
      {!hideFilter && <IssueFilterMenu trigger={<CollectionFilterButton />} {...filterMenu} />}
      <Popover>
        <PopoverTrigger
          render={
            iconOnly ? (
              <CollectionDisplayButton {...(!hideViewToggle && { icon: Icon })} />
            ) : (
              <Button variant="ghost" size="sm">
                <Icon />
                {t(($) => $.display.title)}
              </Button>
            )
          }
        />
        <PopoverContent align="end" aria-label={t(($) => $.display.title)} className="w-84 gap-0 overflow-y-auto p-0">
          <DisplayPanel modes={modes} viewMode={viewMode} hideViewToggle={hideViewToggle} />
        </PopoverContent>
      </Popover>
    </>
  )
}
