import type { ReactElement, ReactNode } from 'react'
import { DeferredPopup } from '../../../popups/deferred-popup.tsx'
import { CardControl } from '../../card/card-control.tsx'
import type { TableViewMeta } from '../table-view-meta.ts'

export interface CellPopup {
  triggerRender: ReactElement
  open: boolean
  onOpenChange: (open: boolean) => void
}

interface CellPickerProps {
  meta: TableViewMeta
  /** Undefined or null if the issue has no value. */
  value: ReactNode
  /** Renders the picker behind the button. Called on the first click. */
  children: (popup: CellPopup) => ReactNode
}

/** A value that can be edited in the table. The whole width of the cell is clickable. */
export function CellPicker({ meta, value, children }: CellPickerProps) {
  const shown = value ?? <EmptyValue meta={meta} />
  if (!meta.updateIssue) return <span className="flex min-w-0 items-center gap-1.5">{shown}</span>
  const button = (
    <button type="button" className={buttonClass}>
      {shown}
    </button>
  )
  return (
    <DeferredPopup triggerRender={button}>
      {(open, onOpenChange) => (
        <CardControl className="contents">{children({ triggerRender: button, open, onOpenChange })}</CardControl>
      )}
    </DeferredPopup>
  )
}

const buttonClass =
  '-mx-1.5 flex h-7 w-[calc(100%+0.75rem)] items-center gap-1.5 rounded-sm px-1.5 text-left hover:bg-accent data-popup-open:bg-accent'

export const EmptyValue = ({ meta: { page } }: Pick<CellPickerProps, 'meta'>) => (
  <span className="text-faint-foreground">{page.t(($) => $.table.empty_value)}</span>
)
