/*
 * Turns an option declared by a theme into a settings row with a control that fits its type.
 * ThemeOptionRow resolves the localized texts, OptionControl converts the value to the form that
 * the control needs, and the control hands a new value up through `onChange`. The current value
 * stays with the parent, which has to pass the changed one back in. Text and number fields differ
 * in timing: they hold a draft and report it on blur, after a check.
 */
import {
  localizedText,
  type StoredOptionValue,
  type ThemeOptionValue,
} from '@quorvel/core/appearance/themes/theme-options.ts'
import type { ThemeOption } from '@quorvel/core/appearance/themes/theme-record.ts'
import { isSafeFontValue, isSafeThemeValue } from '@quorvel/core/appearance/themes/theme-values.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Slider } from '@quorvel/ui/components/slider.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useState } from 'react'
import { SettingsRow } from '../../settings/blocks/settings-row.tsx'
import { ColorSwatch } from './color-swatch.tsx'

/**
 * A heading has no value to edit, so it is excluded by type and needs no case in OptionControl.
 */
export type EditableOption = Exclude<ThemeOption, { type: 'heading' }>
type OptionOf<Type extends ThemeOption['type']> = Extract<ThemeOption, { type: Type }>

interface ThemeOptionRowProps {
  option: EditableOption
  locale: string
  /** The option's current value. It is the theme's default if the user hasn't changed it. */
  value: ThemeOptionValue
  onChange: (value: StoredOptionValue) => void
}

/**
 * Types whose control gets the row's `text` size. The number field isn't among them, as it has a
 * fixed width of its own.
 */
const wideKinds: readonly ThemeOption['type'][] = ['slider', 'text', 'font']

export function ThemeOptionRow({ option, locale, value, onChange }: ThemeOptionRowProps) {
  const label = localizedText(option.label, locale)
  return (
    <SettingsRow
      label={label}
      description={localizedText(option.description, locale)}
      {...(wideKinds.includes(option.type) && { size: 'text' as const })}
    >
      <OptionControl {...{ option, label, locale, value, onChange }} />
    </SettingsRow>
  )
}

function OptionControl({ option, label, locale, value, onChange }: ThemeOptionRowProps & { label: string }) {
  // The value is only an object for colours, whose control doesn't use this text.
  const text = typeof value === 'object' ? '' : String(value)
  // The default branch serves text and font options, which share a field and differ only in the
  // check for valid values.
  switch (option.type) {
    case 'toggle':
      // Only a real `true` switches it on; the string 'true' would show as off.
      return <Switch aria-label={label} checked={value === true} onCheckedChange={onChange} />
    case 'select':
      return <ChoiceControl {...{ option, label, locale, onChange }} value={text} />
    case 'variable-select':
      return <VariableSelect {...{ option, label, locale, onChange }} value={text} />
    case 'color':
      return <ColorPair label={label} value={value as { light: string; dark: string }} onChange={onChange} />
    case 'slider':
      return <SliderControl {...{ option, label, onChange }} value={Number(value)} />
    case 'number':
      // EnteredText copies its value into state on mount only. The key remounts the field when the
      // value changes, so that an accepted entry or a change from elsewhere appears in it. Without
      // the key, the field would go on showing the earlier value. The text field below needs its
      // key for the same reason.
      return <NumberInput key={text} {...{ option, label, onChange }} value={Number(value)} />
    default:
      return (
        <TextInput
          key={text}
          label={label}
          value={text}
          isValid={option.type === 'font' ? isSafeFontValue : isSafeThemeValue}
          onChange={onChange}
        />
      )
  }
}

interface ChoiceProps {
  option: OptionOf<'select' | 'variable-select'>
  label: string
  locale: string
  value: string
  onChange: (value: string) => void
}

function ChoiceControl({ option: { choices }, label, locale, value, onChange }: ChoiceProps) {
  // Swatches are used only if each choice has one. A single choice without a colour turns the
  // whole group into labelled segments, which is also why `swatch` can be asserted as present
  // further down.
  if (!choices.every(({ swatch }) => swatch))
    return (
      <SegmentedToggle
        label={label}
        options={choices.map((choice) => [choice.value, localizedText(choice.label, locale)] as const)}
        value={value}
        onChange={onChange}
      />
    )
  return (
    <div role="radiogroup" aria-label={label} className="flex flex-wrap items-center gap-2.5">
      {choices.map((choice) => (
        <ColorSwatch
          key={choice.value}
          label={localizedText(choice.label, locale)}
          color={choice.swatch!}
          selected={choice.value === value}
          onSelect={() => onChange(choice.value)}
        />
      ))}
    </div>
  )
}

function VariableSelect({ option, label, locale, value, onChange }: ChoiceProps) {
  const items = option.choices.map((choice) => ({ value: choice.value, label: localizedText(choice.label, locale) }))
  // The check of `next` drops an empty selection, so `onChange` gets a non-empty value. The
  // choices reach the list through `items`, since SelectContent has no children here.
  return (
    <Select items={items} value={value} onValueChange={(next) => next && onChange(next)}>
      <SelectTrigger aria-label={label} className="w-40">
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end" />
    </Select>
  )
}

/** Converts a hex colour to the six digits that the browser's colour input requires. Transparency is dropped. */
export const expandHex = (color: string): string =>
  color.length === 4 ? color.replace(/[\da-f]/gi, '$&$&') : color.slice(0, 7)

interface ColorPairProps {
  label: string
  value: { light: string; dark: string }
  onChange: (value: { light: string; dark: string }) => void
}

/**
 * The pickers need six digits, so `#abc` is shown as `#aabbcc` and `#11223380` as `#112233`. This
 * affects only what is displayed: picking a colour replaces one mode, and the other keeps its
 * stored text, including any transparency.
 */
function ColorPair({ label, value, onChange }: ColorPairProps) {
  const { t } = useT('settings')
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-1.5">
      {(['light', 'dark'] as const).map((mode) => {
        const name = t(($) => $.appearance.mode[mode])
        return (
          <label key={mode} className="flex items-center gap-2 text-caption text-muted-foreground">
            <input
              type="color"
              aria-label={`${label} (${name})`}
              value={expandHex(value[mode])}
              className="size-6 flex-none rounded-sm border border-input bg-surface p-0.5"
              onChange={(event) => onChange({ ...value, [mode]: event.currentTarget.value })}
            />
            {name}
          </label>
        )
      })}
    </div>
  )
}

interface NumberProps {
  option: OptionOf<'number' | 'slider'>
  label: string
  value: number
  onChange: (value: number) => void
}

/**
 * `min` and `max` are passed only when the theme sets them, so that otherwise the slider's own
 * limits apply. One number goes in as the value, so one number comes back, which the cast relies
 * on.
 */
function SliderControl({ option: { min, max, step = 1, unit }, label, value, onChange }: NumberProps) {
  return (
    <div className="flex items-center gap-3">
      <Slider
        aria-label={label}
        {...{ value, step, ...(min !== undefined && { min }), ...(max !== undefined && { max }) }}
        onValueChange={(next) => onChange(next as number)}
      />
      <span className="min-w-14 flex-none text-right text-label tabular-nums">
        {value}
        {unit}
      </span>
    </div>
  )
}

/**
 * `value` and `onChange` are left out of the inherited props because this component handles the
 * draft itself and reports through `onLeave`.
 */
interface EnteredTextProps extends Omit<InputProps, 'value' | 'onChange'> {
  label: string
  value: string
  /** Called with the field's text on blur. */
  onLeave: (text: string) => void
}

/** A text field that reports its text on blur. It then shows `value` again, so that invalid text doesn't stay. */
function EnteredText({ label, value, onLeave, ...props }: EnteredTextProps) {
  // Later changes of `value` don't reach this state, so callers have to remount the field with a
  // key.
  const [text, setText] = useState(value)
  return (
    <Input
      aria-label={label}
      value={text}
      onValueChange={setText}
      onBlur={() => {
        // The draft goes back to the current value whether or not the text is accepted. If it is
        // rejected, this is what removes it: a field of 12 that is emptied shows 12 again. If it
        // is accepted, the changed value remounts the field with the new text.
        setText(value)
        onLeave(text)
      }}
      {...props}
    />
  )
}

/**
 * Without a step from the theme, the input gets 'any', because a browser otherwise assumes steps
 * of 1 and treats a decimal such as 1.5 as invalid.
 */
function NumberInput({ option: { min, max, step, unit }, label, value, onChange }: NumberProps) {
  return (
    <div className="flex items-center gap-2">
      <EnteredText
        type="number"
        {...{ label, min, max }}
        step={step ?? 'any'}
        value={String(value)}
        className="w-24 tabular-nums"
        onLeave={(text) => {
          // `Number('')` is 0, so an emptied field would otherwise be stored as 0. NaN fails the
          // finite check below and nothing is reported.
          const entered = text.trim() === '' ? NaN : Number(text)
          // The comparison is between numbers, so typing 5.0 over 5 reports no change.
          if (Number.isFinite(entered) && entered !== value) onChange(entered)
        }}
      />
      {unit && <span className="text-label text-muted-foreground">{unit}</span>}
    </div>
  )
}

interface TextInputProps {
  label: string
  value: string
  isValid: (value: string) => boolean
  onChange: (value: string) => void
}

const TextInput = ({ label, value, isValid, onChange }: TextInputProps) => (
  <EnteredText
    label={label}
    value={value}
    spellCheck={false}
    onKeyDown={(event) => {
      // Enter saves by leaving the field, which runs the same path as a blur. While an input
      // method is composing, Enter confirms the suggested characters and must not end the editing.
      if (event.key === 'Enter' && !isImeComposing(event.nativeEvent)) event.currentTarget.blur()
    }}
    onLeave={(text) => {
      const entered = text.trim()
      // The trimmed text is what gets compared, checked and reported, so adding spaces around the
      // current value changes nothing. Text that fails `isValid` isn't reported.
      if (entered !== value && isValid(entered)) onChange(entered)
    }}
  />
)
