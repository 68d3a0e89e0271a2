import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'

interface SettingsSelectProps<Value extends string> {
  /** Accessible name: the label of the row. */
  label: string
  items: readonly { value: Value; label: string }[]
  value: Value
  /** Only when another one is chosen. */
  onChange: (value: Value) => void
  disabled?: boolean
}

/** The choice of one value in a row. */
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
