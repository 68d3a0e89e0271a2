/*
 * Lets the user pick one of a model's thinking levels, or go back to the default, which is stored
 * as an empty string. The parent owns the value and this component only holds whether the list is
 * open. A click goes through `choose`, which closes the list and passes a real change to
 * `onChange` through `handOn`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RuntimeModel } from '@quorvel/core/runtimes/runtime-models.ts'
import { Brain } from 'lucide-react'
import { useState } from 'react'
import { PickerItem } from '../../../pickers/picker-item.tsx'
import { ClearRow, handOn, SettingPicker, type SettingPickerLook } from './setting-picker.tsx'

export type ThinkingLevels = NonNullable<NonNullable<RuntimeModel['thinking']>['supported_levels']>

export interface ThinkingPickerProps extends SettingPickerLook {
  /** The selected level. Empty to use the model's default. */
  value: string
  /** The levels that the model supports. */
  levels: ThinkingLevels
  allowClear?: boolean
  /** Saves the selected level. It may return a promise. The caller must show errors. */
  onChange: (value: string) => unknown
}

export function ThinkingPicker({ value, levels, allowClear = true, onChange, ...look }: ThinkingPickerProps) {
  const { t } = useT('agents')
  const [open, setOpen] = useState(false)
  // A level that isn't listed is shown by its raw value: "max" with no levels gives "max". An
  // empty value gives the text for the default. `||` also skips an empty label, which `??` would
  // keep.
  const text = levels.find((level) => level.value === value)?.label || value || t(($) => $.pickers.thinking_default)
  const choose = (next: string) => {
    // Closing comes first, so that a click on the level already selected still closes the list,
    // though nothing is saved.
    setOpen(false)
    if (next !== value) void handOn(onChange, next)
  }
  return (
    <SettingPicker
      {...look}
      label={t(($) => $.inspector.prop_thinking)}
      hint={t(($) => $.pickers.thinking_tooltip, { value: text })}
      icon={<Brain />}
      value={text}
      open={open}
      onOpenChange={setOpen}
    >
      {levels.map((level) => (
        <PickerItem key={level.value} selected={level.value === value} onClick={() => choose(level.value)}>
          <span className="flex min-w-0 flex-col">
            <span className="truncate">{level.label || level.value}</span>
            {level.description && <span className="text-caption text-muted-foreground">{level.description}</span>}
          </span>
        </PickerItem>
      ))}
      {value !== '' && allowClear && (
        <ClearRow follows={levels.length > 0}>
          <PickerItem emptyValue tooltip={t(($) => $.pickers.thinking_clear_title)} onClick={() => choose('')}>
            {t(($) => $.pickers.thinking_clear)}
          </PickerItem>
        </ClearRow>
      )}
    </SettingPicker>
  )
}
