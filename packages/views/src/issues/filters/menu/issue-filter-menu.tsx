/*
 * Opens a menu of simple filters or a popover with rules from the same trigger, depending on
 * whether the store's advancedFilter is null. The caller can control the opening through `open`;
 * otherwise separate flags for menu and panel are used. When rules are turned back into filters,
 * both flags are reset and the caller is told to close. The tooltip around the trigger is shared
 * by both modes.
 */
import { getActiveFilterCount } from '@quorvel/core/issues/filters/active-filter-count.ts'
import { type FilterDimension, NEGATABLE_FILTER_DIMENSIONS } from '@quorvel/core/issues/filters/dimensions.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useEffect, useMemo, useRef, useState, type ReactElement } from 'react'
import { useFrozenAnchor } from '../../../popups/use-frozen-anchor.ts'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { FilterMenuBody, type FilterMenuContentProps, useShownChips } from './filter-menu-body.tsx'
import { FilterSummary } from './filter-summary.tsx'

/**
 * The import runs on demand, so the menu does not need the panel's code. The empty block holds
 * some height meanwhile.
 */
const AdvancedFilterPanel = lazyComponent<{ fields: readonly FilterDimension[] }>(
  async () => ({ default: (await import('../advanced/advanced-filter-panel.tsx')).AdvancedFilterPanel }),
  () => <div className="h-40" />,
)

export interface IssueFilterMenuProps extends FilterMenuContentProps {
  /** The button that opens the menu. */
  trigger: ReactElement
  tooltip?: string
  open?: boolean
  onOpenChange?: (open: boolean) => void
  /** Keeps the position of the open menu when filters change the size of its trigger. */
  freezeAnchor?: boolean
  align?: 'start' | 'center' | 'end'
  hiddenFields?: readonly FilterDimension[]
  /** Title of a tooltip that lists the active filters. */
  summaryTitle?: string
}

/**
 * A shared array keeps the same identity between renders, so the default does not recompute the
 * memoized dimensions.
 */
const noFields: readonly FilterDimension[] = []

/** The filter menu of all issue pages. If the page uses filter rules, the panel for these opens instead. */
export function IssueFilterMenu(props: IssueFilterMenuProps) {
  const {
    trigger,
    open,
    onOpenChange,
    align = 'end',
    freezeAnchor = false,
    showRelation = true,
    hiddenFields = noFields,
  } = props
  const isAdvanced = useViewStore((state) => state.advancedFilter !== null)
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [isPanelOpen, setPanelOpen] = useState(false)
  // If rules are converted back to filters while the caller still passes `open`, the menu must stay closed.
  const [isHeldClosed, setHeldClosed] = useState(false)
  const [wasAdvanced, setWasAdvanced] = useState(isAdvanced)
  // State set during rendering makes React render again before anything is shown. In an effect,
  // the menu could appear for a moment with the old flags.
  if (wasAdvanced !== isAdvanced) {
    setWasAdvanced(isAdvanced)
    if (!isAdvanced) {
      setPanelOpen(false)
      setMenuOpen(false)
      setHeldClosed(open === true)
    }
  }
  // Once the caller passes anything but true, the hold ends, and a later true opens the menu
  // again.
  if (isHeldClosed && open !== true) setHeldClosed(false)
  const previous = useRef(isAdvanced)
  useEffect(() => {
    // The caller is told in an effect, since its state must not change while this component
    // renders. The ref limits the call to the step from rules to filters, so neither the first
    // render nor a new callback causes one.
    if (previous.current && !isAdvanced) onOpenChange?.(false)
    previous.current = isAdvanced
  }, [isAdvanced, onOpenChange])

  // A false from the caller wins over the menu's own flag, which counts only if `open` is not
  // given.
  const isOpen = !isHeldClosed && (open ?? isMenuOpen)
  const { trigger: button, anchor } = useFrozenAnchor(isOpen)
  const dimensions = useMemo(
    () =>
      NEGATABLE_FILTER_DIMENSIONS.filter(
        (dimension) => !hiddenFields.includes(dimension) && (showRelation || dimension !== 'relation'),
      ),
    [hiddenFields, showRelation],
  )

  if (isAdvanced)
    return (
      <Popover
        isChanged={false}
        open={isPanelOpen || open === true}
        onOpenChange={(next) => {
          setPanelOpen(next)
          onOpenChange?.(next)
        }}
      >
        <WithTooltip {...props}>
          <PopoverTrigger render={trigger} />
        </WithTooltip>
        <PopoverContent align={align} className="w-170 max-w-[calc(100vw-2rem)] gap-0 p-0">
          <AdvancedFilterPanel fields={dimensions} />
        </PopoverContent>
      </Popover>
    )
  const changeOpen = (next: boolean) => {
    setMenuOpen(next)
    // Closing the menu drops the requested facet, so no counts are asked for a submenu that is
    // gone.
    if (!next) props.onTableFacetChange?.(null)
    onOpenChange?.(next)
  }
  return (
    <DropdownMenu open={isOpen} onOpenChange={changeOpen}>
      <WithTooltip {...props}>
        <DropdownMenuTrigger
          ref={button}
          render={trigger}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' && event.key !== ' ') return
            // A menu that opens by key focuses its first item, which takes the focus from the search field.
            event.preventBaseUIHandler()
            // Keeps the browser from also turning Enter into a click on the button, which would
            // reach the menu as a second action.
            event.preventDefault()
            changeOpen(true)
          }}
        />
      </WithTooltip>
      <DropdownMenuContent
        align={align}
        anchor={freezeAnchor ? anchor : undefined}
        className="flex w-72 flex-col overflow-hidden p-0"
      >
        <FilterMenuBody {...props} dimensions={dimensions} onEnterAdvanced={() => setPanelOpen(true)} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

type TooltipProps = Pick<
  IssueFilterMenuProps,
  'tooltip' | 'summaryTitle' | 'dateFilter' | 'onDateFilterChange' | 'viewBaseline' | 'modifiedKeys' | 'showRelation'
>

/** Shows the active filters in a tooltip while neither the menu nor the panel is open. */
function WithTooltip({ children, ...props }: TooltipProps & { children: ReactElement }) {
  const { tooltip, summaryTitle, viewBaseline = null, dateFilter = null } = props
  // The date filter comes from the props and not from the store, so it is merged in before the
  // filters are counted.
  const isFiltered = useViewStore((state) => getActiveFilterCount({ ...state, dateFilter }, viewBaseline) > 0)
  if (!tooltip && !summaryTitle) return children
  return (
    <DeferredTooltip
      trigger={children}
      side="bottom"
      content={<TooltipText {...props} />}
      shouldOpen={() => Boolean(tooltip) || isFiltered}
    />
  )
}

/**
 * As a component of its own, this computes the chips when the tooltip's content renders and not
 * with each render of the button. Without a title or chips, the plain tooltip remains.
 */
function TooltipText({ tooltip, summaryTitle, modifiedKeys, ...filters }: TooltipProps) {
  const { chips } = useShownChips(filters)
  if (!summaryTitle || chips.length === 0) return tooltip
  return <FilterSummary title={summaryTitle} chips={chips} modifiedKeys={modifiedKeys} />
}
