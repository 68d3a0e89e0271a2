import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { fieldEdge, fieldFocus } from '@quorvel/ui/lib/field-styles.ts'
import { Brain, ChevronDown } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { PickerItem } from '../../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../../pickers/property-picker.tsx'
import { CHIP_CLASS, CHIP_INSET_CLASS } from './chip-class.ts'

export type ThinkingLevels = NonNullable<NonNullable<RuntimeModel['thinking']>['supported_levels']>

export interface ThinkingPickerProps {
  /** Empty for no override. */
  value: string
  /** The supported levels of the model. */
  levels: ThinkingLevels
  canEdit?: boolean
  allowClear?: boolean
  /** "chip" for the properties panel, "field" for forms. */
  variant?: 'chip' | 'field'
  /** Only for fields. */
  showLabel?: boolean
  /** May return a promise. The caller reports failures. */
  onChange: (value: string) => unknown
}

const FIELD_CLASS = cn(
  'group/field flex h-(--button-height) w-full min-w-0 items-center gap-2 px-[9px] text-left text-body',
)

export function ThinkingPicker({
  value,
  levels,
  canEdit = true,
  allowClear = true,
  variant = 'chip',
  showLabel = true,
  onChange,
}: ThinkingPickerProps) {
  const { t } = useT('agents')
  const [open, setOpen] = useState(false)
  const labelId = useId()
  const text = levels.find((level) => level.value === value)?.label || value || t(($) => $.pickers.thinking_default)
  const hint = t(($) => $.pickers.thinking_tooltip, { value: text })
  const isField = variant === 'field'

  const choose = async (next: string) => {
    setOpen(false)
    if (next === value) return
    try {
      await onChange(next)
    } catch {
      // The caller has already reported the failure and restored the value.
    }
  }

  const content: ReactNode = isField ? (
    <>
      <Brain size={14} className="flex-none text-muted-foreground" />
      <span className="min-w-0 flex-1 truncate">{text}</span>
      {canEdit && (
        <ChevronDown
          size={14}
          className="flex-none text-muted-foreground transition-transform group-data-popup-open/field:rotate-180"
        />
      )}
    </>
  ) : (
    <span className="truncate font-mono text-caption">{text}</span>
  )

  const control = canEdit ? (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      align="start"
      width="w-64"
      tooltip={hint}
      trigger={content}
      triggerRender={
        <button
          type="button"
          aria-label={hint}
          className={isField ? cn(FIELD_CLASS, fieldEdge, fieldFocus, 'cursor-pointer') : CHIP_CLASS}
        />
      }
    >
      {levels.map((level) => (
        <PickerItem key={level.value} selected={level.value === value} onClick={() => void choose(level.value)}>
          <span className="flex min-w-0 flex-col">
            <span className="truncate">{level.label || level.value}</span>
            {level.description && <span className="text-caption text-muted-foreground">{level.description}</span>}
          </span>
        </PickerItem>
      ))}
      {value !== '' && allowClear && (
        <div className={cn(levels.length > 0 && 'mt-1 border-t border-border pt-1')}>
          <PickerItem emptyValue tooltip={t(($) => $.pickers.thinking_clear_title)} onClick={() => void choose('')}>
            {t(($) => $.pickers.thinking_clear)}
          </PickerItem>
        </div>
      )}
    </PropertyPicker>
  ) : isField ? (
    <div className={cn(FIELD_CLASS, 'rounded-input border border-border text-muted-foreground')}>{content}</div>
  ) : (
    <TooltipHint label={hint}>
      <span className={cn(CHIP_INSET_CLASS, 'inline-flex max-w-full min-w-0')}>{content}</span>
    </TooltipHint>
  )

  if (!isField || !showLabel) return control
  return (
    <div role="group" aria-labelledby={labelId} className="flex flex-col gap-1.5">
      <span id={labelId} className="text-label">
        {t(($) => $.inspector.prop_thinking)}
      </span>
      {control}
    </div>
  )
}
