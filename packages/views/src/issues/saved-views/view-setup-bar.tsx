import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode } from 'react'
import { ChipSpan, type FilterChip } from '../filters/chips/chip-span.tsx'

interface ViewSetupBarProps {
  /** The filter menu including its trigger button. */
  filterMenu: ReactNode
  chips: readonly FilterChip[]
  /** Whether the page differs from the saved view. */
  dirty: boolean
  onClear: () => void
  onSave: () => void
}

/** Bar below a page's header in which the filters of a new view are set up and saved. */
export function ViewSetupBar({ filterMenu, chips, dirty, onClear, onSave }: ViewSetupBarProps) {
  const { t } = useT('issues')
  return (
    <div
      data-slot="view-setup-bar"
      className="mx-3 mt-2 flex flex-none flex-wrap items-center gap-1.5 rounded-lg bg-muted/50 p-1.5"
    >
      <label className="flex items-center gap-1.5">
        {filterMenu}
        {chips.length === 0 && (
          <span className="text-label font-normal text-muted-foreground">{t(($) => $.views.setup_hint)}</span>
        )}
      </label>
      {chips.map((chip) => (
        <ChipSpan key={chip.key} chip={chip} className="bg-background" />
      ))}
      {dirty && (
        <span className="ml-auto flex items-center gap-1">
          {chips.length > 0 && (
            <Button variant="ghost" size="sm" onClick={onClear}>
              {t(($) => $.filters.chip_clear)}
            </Button>
          )}
          <Button variant="outline" size="sm" onClick={onSave}>
            {t(($) => $.views.save_view)}
          </Button>
        </span>
      )}
    </div>
  )
}
