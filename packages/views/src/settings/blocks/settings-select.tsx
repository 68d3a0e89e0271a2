import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'

interface SettingsSelectProps<Value extends string> {
  /** The accessible name. Use the label of the row. */
  label: string
  items: readonly { value: Value; label: string }[]
  value: Value
  /** Not called if the current value is selected again. */
  onChange: (value: Value) => void
  disabled?: boolean
}

/** A dropdown for the value of a settings row. */
export const SettingsSelect = <Value extends string>({
  label,
  items,
  value,
  onChange,
  disabled,
}: SettingsSelectProps<Value>) => (
  <Select
    items={items}
    value={value}
    disabled={disabled}
    onValueChange={(next) => next !== null && next !== value && onChange(next)}
  >
    <SelectTrigger aria-label={label}>
      <SelectValue />
    </SelectTrigger>
    <SelectContent align="end" />
  </Select>
)
