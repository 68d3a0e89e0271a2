/*
 * Puts the chips from `useFilterChips` in a bar with a button that clears them and, if the page
 * wants it, one that saves them. Chips with hidden keys are dropped first, and what is left
 * decides whether the bar is open. `usePresence` turns that into the phases that the CSS
 * transitions use, so the bar can outlive its last chip for a moment.
 */
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { LastWhileOpen } from '../../../popups/last-while-open.tsx'
import { usePresence } from '../../../popups/use-presence.ts'
import { ChipSpan } from './chip-span.tsx'
import { useFilterChips } from './use-filter-chips.tsx'

interface FilterChipsBarProps {
  dateFilter?: IssueDateFilter | null
  /**
   * Gets null when the date chip is removed or all filters are cleared.
   */
  onDateFilterChange?: (filter: IssueDateFilter | null) => void
  /** If undefined, there is no save button. */
  onSave?: (() => void) | undefined
  /**
   * Has an effect only together with `onSave`. Without it, the button has a translated default
   * text.
   */
  saveLabel?: string
  viewBaseline?: IssueViewBaseline | null
  /** Keys of filters that have no effect on this page. */
  hiddenKeys?: readonly string[]
}

/** Shows the active filters of the page below its header. Renders nothing if there are none. */
export function FilterChipsBar({
  dateFilter = null,
  onDateFilterChange,
  onSave,
  saveLabel,
  viewBaseline = null,
  hiddenKeys = [],
}: FilterChipsBarProps) {
  const { t } = useT('issues')
  const { chips: all, clearAll } = useFilterChips(dateFilter, onDateFilterChange, viewBaseline)
  const chips = all.filter(({ key }) => !hiddenKeys.includes(key))
  const hasAny = chips.length > 0
  const { ref, presence } = usePresence<HTMLDivElement>(hasAny)
  // `hasAny` can't decide this, because it turns false as soon as the last chip is gone, when the
  // bar still has to collapse.
  if (presence === null) return null
  // `min-h-0` and `overflow-hidden` let the grid row around this element shrink to nothing.
  // Without them, the content would hold the row open.
  const content = (
    <div className="min-h-0 overflow-hidden">
      <div className="mx-3 mt-2 flex items-start gap-2 rounded-lg bg-muted/50 p-1.5">
        <div className="flex min-w-0 flex-1 flex-wrap gap-1.5">
          {chips.map((chip) => (
            <ChipSpan key={chip.key} chip={chip} className="bg-background" />
          ))}
        </div>
        <Button variant="ghost" size="sm" className="h-6" onClick={clearAll}>
          {t(($) => $.filters.chip_clear)}
        </Button>
        {onSave && (
          <Button variant="outline" size="sm" className="h-6" onClick={onSave}>
            {saveLabel ?? t(($) => $.filters.chip_save)}
          </Button>
        )}
      </div>
    </div>
  )
  // The row moves between `0fr` and `1fr`, so no height has to be measured. `inert` keeps the
  // buttons from being clicked or focused while the bar closes.
  return (
    <div
      ref={ref}
      data-slot="filter-chips-bar"
      data-presence={presence}
      inert={!hasAny}
      className="grid flex-none grid-rows-[1fr] transition-[grid-template-rows,opacity] duration-fast ease-out data-[presence=entering]:starting:grid-rows-[0fr] data-[presence=entering]:starting:opacity-0 data-[presence=leaving]:grid-rows-[0fr] data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-micro data-[presence=leaving]:ease-in motion-reduce:transition-none"
    >
      <LastWhileOpen open={hasAny}>{content}</LastWhileOpen>
    </div>
  )
}
