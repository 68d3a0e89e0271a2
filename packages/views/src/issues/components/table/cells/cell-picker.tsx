import type { ReactElement, ReactNode } from 'react'
import type { TableViewMeta } from '../table-view-meta.ts'
import { CardControl } from '../../card/card-control.tsx'

interface CellPickerProps {
  meta: TableViewMeta
  /** Nothing for an issue without a value. */
  value: ReactNode
  /** Puts the picker behind the button that shows the value. */
  children: (button: ReactElement) => ReactNode
}

/** A value that is changed where it stands. The whole width of the cell takes the press. */
export function CellPicker({ meta, value, children }: CellPickerProps) {
  const shown = value ?? <EmptyValue meta={meta} />
  if (!meta.updateIssue) return <span className="flex min-w-0 items-center gap-1.5">{shown}</span>
  return (
    <CardControl className="flex min-w-0">
      {children(
        <button
          type="button"
          className="-mx-1.5 flex h-7 min-w-0 flex-1 items-center gap-1.5 rounded-sm px-1.5 text-left hover:bg-accent data-popup-open:bg-accent"
        >
          {shown}
        </button>,
      )}
    </CardControl>
  )
}

export const EmptyValue = ({ meta: { page } }: Pick<CellPickerProps, 'meta'>) => (
  <span className="text-faint-foreground">{page.t(($) => $.table.empty_value)}</span>
)
