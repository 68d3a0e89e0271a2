import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { PanelCount } from '../../../layout/list-column/panel-link.tsx'
import { TREE_ROW_BUTTON_CLASS } from '../../../layout/list-column/panel-row.ts'

interface RowTrailingProps {
  count?: number
  /** Buttons that replace the count while the row is hovered or focused. */
  children?: ReactNode
}

/** The end of a tree row. Shows the number of issues, or the row's buttons on hover. */
export const RowTrailing = ({ count = 0, children }: RowTrailingProps) => (
  <span className="relative flex h-5 min-w-5 flex-none items-center justify-end">
    <span className="flex group-hover/row:invisible group-has-focus-visible/row:invisible group-data-popup-open/row:invisible pointer-coarse:invisible">
      <PanelCount value={count} />
    </span>
    <span
      {...noDrag}
      className="absolute inset-y-0 right-0 z-1 flex items-center opacity-0 group-hover/row:opacity-100 group-has-focus-visible/row:opacity-100 has-data-popup-open:opacity-100 pointer-coarse:opacity-100"
    >
      {children}
    </span>
  </span>
)

/** A button in a row that creates something inside the row's item, such as an issue in a project. */
export const RowAddButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <DeferredTooltip
    content={label}
    trigger={
      <button type="button" aria-label={label} className={TREE_ROW_BUTTON_CLASS} onClick={onClick}>
        <Plus />
      </button>
    }
  />
)
