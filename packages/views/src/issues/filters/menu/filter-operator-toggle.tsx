/*
 * Renders the choice between "is" and "is not" as two radio items that look like one segmented
 * control inside an open menu. The toggle holds no state of its own: it shows the boolean it is
 * given and reports the next one. The switch below it binds that boolean to the view store, where
 * a dimension is negated while negatedFilters includes it.
 */
import type { FilterDimension } from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useViewStore } from '../../surface/context/view-store.tsx'

interface FilterOperatorToggleProps {
  negated: boolean
  /**
   * Gets the wanted state and not a request to flip it: true for "is not", false for "is".
   */
  onNegatedChange: (negated: boolean) => void
}

/**
 * The radio indicator is hidden, so the background and text colour are what shows the checked
 * item.
 */
const segment =
  'min-h-7 flex-1 justify-center px-2 text-muted-foreground data-checked:bg-muted data-checked:text-foreground [&>[data-slot=dropdown-menu-radio-item-indicator]]:hidden'

/** Switches a filter between "is" and "is not". The selected values are kept. */
export function FilterOperatorToggle({ negated, onNegatedChange }: FilterOperatorToggleProps) {
  const { t } = useT('issues')
  return (
    <>
      <DropdownMenuRadioGroup
        aria-label={t(($) => $.filters.operator_label)}
        className="flex gap-0.5"
        value={negated ? 'is_not' : 'is'}
        onValueChange={(value) => onNegatedChange(value === 'is_not')}
      >
        <DropdownMenuRadioItem value="is" closeOnClick={false} className={segment}>
          {t(($) => $.filters.operator_is)}
        </DropdownMenuRadioItem>
        <DropdownMenuRadioItem value="is_not" closeOnClick={false} className={segment}>
          {t(($) => $.filters.operator_is_not)}
        </DropdownMenuRadioItem>
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
    </>
  )
}

/** The toggle for one dimension of the surrounding page. */
export function FilterOperatorSwitch({ dimension }: { dimension: FilterDimension }) {
  const negated = useViewStore((state) => state.negatedFilters.includes(dimension))
  const setFilterNegated = useViewStore((state) => state.setFilterNegated)
  return <FilterOperatorToggle negated={negated} onNegatedChange={(next) => setFilterNegated(dimension, next)} />
}
