import type { Issue } from '@quorvel/core/types/issue.ts'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import { LabelPicker } from '../../labels/label-picker.tsx'
import { LabelChips } from '../chips/label-chips.tsx'
import { CardControl } from '../card/card-control.tsx'

const MAX_LABELS = 3

export function RowLabels({ issue, isEditable }: { issue: Issue; isEditable: boolean }) {
  const { labels } = issue
  if (!labels?.length) return null
  const chips = <LabelChips labels={labels} max={MAX_LABELS} />
  if (!isEditable) return chips
  const button = (
    <button type="button" className="flex min-w-0 items-center gap-1.5 rounded-xs">
      {chips}
    </button>
  )
  return (
    <CardControl className="flex min-w-0">
      <DeferredPopup triggerRender={button}>
        {(open, setOpen) => (
          <LabelPicker issueId={issue.id} triggerRender={button} align="end" open={open} onOpenChange={setOpen} />
        )}
      </DeferredPopup>
    </CardControl>
  )
}
