/*
 * Offers "no stage" followed by the numbered stages from `stageOptions`. A choice goes to the
 * caller through `onUpdate` and closes the list; the trigger changes only when the caller passes
 * the new `stage`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Milestone } from 'lucide-react'
import { PickerItem } from '../../pickers/picker-item.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { stageOptions } from './stage-options.ts'
import { usePickerOpen } from '../../pickers/use-picker-open.ts'

export interface StagePickerProps extends PickerProps<{ stage: number | null }> {
  /**
   * Null means that the sub-issue has no stage; it selects the first row.
   */
  stage: number | null
  /** The highest stage among the sub-issues of the same parent. */
  maxStage?: number
  defaultOpen?: boolean
}

/** Selects the stage of a sub-issue. Sub-issues are worked on in the order of their stages. */
export function StagePicker({
  stage,
  onUpdate,
  maxStage,
  trigger,
  open: givenOpen,
  onOpenChange,
  defaultOpen,
  ...place
}: StagePickerProps) {
  const { t } = useT('issues')
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange, defaultOpen })
  // Shared by the rows and the default trigger, so that both show a stage in the same way.
  const contentOf = (value: number | null) => (
    <>
      <Milestone size={14} className="text-muted-foreground" />
      <span className="truncate">
        {value === null ? t(($) => $.stage.none) : t(($) => $.stage.value, { n: value })}
      </span>
    </>
  )
  // With stage 1 and a `maxStage` of 3, the rows are null, 1, 2, 3 and 4, so a new stage can
  // always be started after the last one.
  return (
    <PropertyPicker {...place} open={open} onOpenChange={setOpen} width="w-44" trigger={trigger ?? contentOf(stage)}>
      {[null, ...stageOptions(stage, maxStage)].map((value) => (
        <PickerItem
          key={value}
          emptyValue={value === null}
          selected={value === stage}
          onClick={() => {
            onUpdate({ stage: value })
            setOpen(false)
          }}
        >
          {contentOf(value)}
        </PickerItem>
      ))}
    </PropertyPicker>
  )
}
