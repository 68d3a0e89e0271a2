/*
 * Previews a property's options as colored chips inside a button, whose popover lists them all.
 * How many chips show depends on the width of the catalog container, not of the window. Both
 * variants are rendered together and CSS hides one, so no width is measured in code.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { ColorDot } from '../appearance/color-dot.tsx'
import { CatalogNoValue } from '../settings/catalog/catalog-table.tsx'
import { typeHasOptions } from './property-definition.ts'

/**
 * With 8 options, a narrow container shows 3 chips and "+5", a wide one 6 chips and "+2".
 */
const NARROW_OPTION_CHIPS = 3
const WIDE_OPTION_CHIPS = 6

interface OptionChipProps {
  option: { name: string; color: string }
  className?: string
}

export const OptionChip = ({ option: { name, color }, className }: OptionChipProps) => (
  <span
    className={cn(
      'inline-flex h-5 max-w-full min-w-0 items-center gap-1.5 rounded-full bg-muted px-2 text-caption text-foreground',
      className,
    )}
  >
    <ColorDot color={color} />
    <span className="truncate">{name}</span>
  </span>
)

/** The first options of a property. A click shows all of them. */
export function PropertyOptionChips({ property }: { property: Property }) {
  const { t } = useT('settings')
  const { options } = property.config
  // A type without options gets the mark for no value, whereas a type that could have options but
  // has none gets an empty element.
  if (!typeHasOptions(property.type)) return <CatalogNoValue />
  if (options.length === 0) return <span />
  // Returns an empty string when everything fits: 6 options give "+3" for the narrow variant and
  // nothing for the wide one.
  const rest = (shown: number) => (options.length > shown ? `+${options.length - shown}` : '')
  return (
    <Popover>
      <PopoverTrigger
        aria-label={t(($) => $.properties.options_preview, { name: property.name })}
        className="order-last flex min-w-0 basis-full items-center gap-1 rounded-sm text-left text-caption text-muted-foreground @3xl/catalog:order-none @3xl/catalog:basis-auto @3xl/catalog:flex-wrap"
      >
        {options.slice(0, WIDE_OPTION_CHIPS).map((option, at) => (
          <OptionChip
            key={option.id}
            option={option}
            className={at >= NARROW_OPTION_CHIPS ? 'hidden @3xl/catalog:inline-flex' : ''}
          />
        ))}
        <span className="@3xl/catalog:hidden">{rest(NARROW_OPTION_CHIPS)}</span>
        <span className="hidden @3xl/catalog:inline">{rest(WIDE_OPTION_CHIPS)}</span>
      </PopoverTrigger>
      <PopoverContent
        align="start"
        className="max-h-[min(24rem,var(--available-height))] w-auto max-w-72 flex-row flex-wrap gap-1.5 overflow-y-auto"
      >
        {options.map((option) => (
          <OptionChip key={option.id} option={option} />
        ))}
      </PopoverContent>
    </Popover>
  )
}
