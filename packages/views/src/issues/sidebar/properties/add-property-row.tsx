/*
 * Renders the last row of the property grid, a menu that adds a property to the issue's sidebar.
 * What it offers and what a click does both come from the object that usePropRows returns. A click
 * changes no value of the issue: it makes the row appear with its picker open, and the person then
 * chooses the value there. Built-in properties come first, and a separator follows only if there
 * are custom ones too.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Plus } from 'lucide-react'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { FieldIcon } from '../../fields/field-icon.tsx'
import { PriorityIcon } from '../../glyphs/priority-icon.tsx'
import { useBuiltInPropLabels } from './use-prop-labels.ts'
import type { usePropRows } from './use-prop-rows.ts'

/** Menu of the properties that the issue doesn't have yet. */
export function AddPropertyRow({ rows }: { rows: ReturnType<typeof usePropRows> }) {
  // Both hooks run before the early return below, so that their order is the same in every render.
  const { t } = useT('issues')
  const labels = useBuiltInPropLabels()
  // These lists shrink as rows appear, because usePropRows leaves out what is already shown.
  const { offeredKeys, offeredProperties } = rows
  // With nothing left to add, the trigger disappears too, instead of opening an empty menu.
  if (offeredKeys.length + offeredProperties.length === 0) return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className="col-span-2 -mx-2 flex h-8 items-center gap-2 rounded-sm px-2 text-left text-muted-foreground hover:bg-surface-hover hover:text-foreground data-popup-open:bg-surface-hover">
        <Plus size={16} aria-hidden />
        {t(($) => $.detail.add_property_action)}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-w-[min(388px,var(--available-width))] min-w-44">
        {offeredKeys.map((key) => (
          <DropdownMenuItem key={key} onClick={() => rows.addOptionalProp(key)}>
            {key === 'priority' ? (
              <PriorityIcon priority="medium" inheritColor className="text-muted-foreground" />
            ) : (
              <FieldIcon field={key} />
            )}
            {labels[key]}
          </DropdownMenuItem>
        ))}
        {offeredKeys.length > 0 && offeredProperties.length > 0 && <DropdownMenuSeparator />}
        {offeredProperties.map((property) => (
          <DropdownMenuItem key={property.id} onClick={() => rows.addCustomProp(property.id)}>
            <PropertyIcon property={property} />
            <TruncatedTooltip content={property.name}>
              <span className="line-clamp-2 wrap-anywhere">{property.name}</span>
            </TruncatedTooltip>
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
