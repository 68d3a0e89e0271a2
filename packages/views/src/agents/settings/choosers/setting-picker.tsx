import { cn } from '@quorvel/core/lib/cn.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { fieldEdge, fieldFocus } from '@quorvel/ui/lib/field-styles.ts'
import { ChevronDown } from 'lucide-react'
import { useId, type ReactNode } from 'react'
import { PropertyPicker, type PropertyPickerProps } from '../../../pickers/property-picker.tsx'
import { CHIP_CLASS, CHIP_INSET_CLASS } from './chip-class.ts'

export interface SettingPickerLook {
  canEdit?: boolean
  /** "chip" is for the properties panel, "field" for forms. */
  variant?: 'chip' | 'field'
  /** Shows the setting's name above the control. Only for the variant "field". */
  showLabel?: boolean
}

interface SettingPickerProps
  extends
    SettingPickerLook,
    Omit<PropertyPickerProps, 'trigger' | 'triggerRender' | 'nativeButton' | 'tooltip' | 'align' | 'side'> {
  /** The name of the setting. */
  label: string
  /** The name and value of the setting, used as accessible name and tooltip. */
  hint: string
  /** An icon before the value. Only for the variant "field". */
  icon?: ReactNode
  /** The currently selected value. */
  value: ReactNode
}

const FIELD_CLASS =
  'group/field flex h-(--button-height) w-full min-w-0 items-center gap-2 px-[9px] text-left text-body'

/** Shows the value of an agent's setting. If the viewer can edit the agent, a click opens a list of values. */
export function SettingPicker({
  canEdit = true,
  variant = 'chip',
  showLabel = true,
  label,
  hint,
  icon,
  value,
  ...picker
}: SettingPickerProps) {
  const labelId = useId()
  const isField = variant === 'field'
  const content = isField ? (
    <>
      {icon && <span className="flex-none text-muted-foreground [&>svg]:size-3.5">{icon}</span>}
      <span className="min-w-0 flex-1 truncate">{value}</span>
      {canEdit && (
        <ChevronDown
          size={14}
          className="flex-none text-muted-foreground transition-transform group-data-popup-open/field:rotate-180 motion-reduce:transition-none"
        />
      )}
    </>
  ) : (
    <span className="flex min-w-0 items-center gap-1.5 truncate font-mono text-caption">{value}</span>
  )
  const control = canEdit ? (
    <PropertyPicker
      align="start"
      width={isField ? 'w-80' : 'w-72'}
      tooltip={hint}
      trigger={content}
      triggerRender={
        <button
          type="button"
          aria-label={hint}
          className={isField ? cn(FIELD_CLASS, fieldEdge, fieldFocus, 'cursor-pointer') : CHIP_CLASS}
        />
      }
      {...picker}
    />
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
        {label}
      </span>
      {control}
    </div>
  )
}

/** The row at the end of a list that clears the selected value. */
export const ClearRow = ({ follows, children }: { follows: boolean; children: ReactNode }) => (
  <div className={cn(follows && 'mt-1 border-t border-border pt-1')}>{children}</div>
)

/** Calls `onChange` and ignores a rejection, because the caller shows the error and restores the previous value. */
export async function handOn<Value>(onChange: (value: Value) => unknown, value: Value): Promise<void> {
  try {
    await onChange(value)
  } catch {
    // The caller has already shown the error.
  }
}
