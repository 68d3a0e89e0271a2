/*
 * Lets someone change the labels of several selected issues at once, from a popover or from inside
 * a menu. Both forms take their search field, rows and footer from one shared hook, which also
 * holds the search text, so they behave alike. A click on a row becomes an add or remove operation
 * that goes to the caller through `onApply`; nothing is saved here.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CountBadge } from '@quorvel/ui/components/filter-menu-item.tsx'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { X } from 'lucide-react'
import { useState, type ReactElement, type ReactNode } from 'react'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import { PickerPanel } from '../../pickers/picker-panel.tsx'
import { PropertyPicker, type PropertyPickerProps } from '../../pickers/property-picker.tsx'
import { StateBox } from '../../pickers/state-box.tsx'
import { type BatchLabelRows, type LabelOperation, useBatchLabelRows } from './use-batch-label-rows.ts'

/**
 * A row is ticked only if its state is "all"; the box in front of it gets the state itself and so
 * can also show a partial one.
 */
export function LabelRows({ rows }: { rows: BatchLabelRows }) {
  if (rows.visible.length === 0) return <PickerEmpty />
  return (
    <LongList entries={rows.visible}>
      {({ id, name, color }) => {
        // With a count of 2 and a total of 5 the badge reads "2/5"; at 0 it is left out.
        const count = rows.countOf(id)
        return (
          <PickerItem
            key={id}
            selected={rows.stateOf(id) === 'all'}
            mark={<StateBox state={rows.stateOf(id)} />}
            onClick={() => rows.toggle(id)}
          >
            <ColorDot color={color} />
            <span className="min-w-0 truncate">{name}</span>
            {count > 0 && <CountBadge count={`${count}/${rows.total}`} />}
          </PickerItem>
        )
      }}
    </LongList>
  )
}

interface ClearLabelsButtonProps {
  count: number
  onClick: () => void
}

export function ClearLabelsButton({ count, onClick }: ClearLabelsButtonProps) {
  const { t } = useT('issues')
  return (
    <button type="button" className={cn(menuRow, 'w-full text-left hover:bg-accent')} onClick={onClick}>
      <X size={14} aria-hidden />
      {t(($) => $.batch.clear_labels, { count })}
    </button>
  )
}

interface BatchLabelProps {
  issues: readonly Issue[]
  /** Resolves to whether the change was applied to all issues. */
  onApply: (operation: LabelOperation) => Promise<boolean>
}

/** Returns the panel's content and search, which are the same in a popover and in a menu. */
function useLabelPanel({ issues, onApply }: BatchLabelProps, close: () => void) {
  const { t } = useT('issues')
  const [search, setSearch] = useState('')
  // Each toggle becomes an operation with a single id, for example `{ remove: ['a'] }` when label
  // "a" is taken off. The promise of `onApply` is handed back to the row hook.
  const rows = useBatchLabelRows(issues, search, (id, isAdded) => onApply(isAdded ? { add: [id] } : { remove: [id] }))
  // Closes at once, without waiting for the result. A toggle doesn't close the panel, so several
  // labels can be changed in one go.
  const clear = () => {
    void onApply({ clear: true })
    close()
  }
  // The keys are prop names, because both callers spread this object into their component. The
  // footer's count is the number of selected issues, including those without a label.
  return {
    searchable: true,
    multiple: true,
    searchPlaceholder: t(($) => $.batch.labels_search),
    onSearchChange: setSearch,
    footer: rows.anyLabeled && <ClearLabelsButton count={issues.length} onClick={clear} />,
    children: <LabelRows rows={rows} />,
  }
}

interface BatchLabelPickerProps extends BatchLabelProps, Pick<PropertyPickerProps, 'open' | 'onOpenChange' | 'align'> {
  trigger: ReactNode
  triggerRender: ReactElement
}

/** A button that opens the labels of the selected issues. */
export function BatchLabelPicker({ issues, onApply, align = 'center', ...picker }: BatchLabelPickerProps) {
  // The caller owns the open state, so closing after "clear" has to go through `onOpenChange`.
  const panel = useLabelPanel({ issues, onApply }, () => picker.onOpenChange(false))
  return <PropertyPicker {...picker} {...panel} align={align} side="top" width="w-60" />
}

/** The labels of the selected issues, for use inside a menu. */
export const BatchLabelPanel = ({ onClose, ...props }: BatchLabelProps & { onClose: () => void }) => (
  <PickerPanel autoFocusSearch {...useLabelPanel(props, onClose)} />
)
