/*
 * Provides the parts from which a settings form is put together: groups, labelled rows, chips,
 * switches and selects. The controls keep no value of their own; they show what the props say and
 * report a change through `onChange`. `LimitField` combines a row with a select and converts
 * between the number outside and the strings inside.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useId, type ReactNode } from 'react'

interface SettingsGroupProps {
  heading: string
  hint?: string
  children: ReactNode
}

export function SettingsGroup({ heading, hint, children }: SettingsGroupProps) {
  // Generated for each instance, so that several groups on one page don't share a heading id.
  const headingId = useId()
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-1.5 text-caption">
      <h4 id={headingId} className="text-label">
        {heading}
      </h4>
      {hint && <p className="text-muted-foreground">{hint}</p>}
      {children}
    </section>
  )
}

/** A setting with its label. */
export const SettingsField = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex min-h-7 items-center justify-between gap-3">
    <span className="text-muted-foreground">{label}</span>
    <span className="flex min-w-0 items-center gap-1.5">{children}</span>
  </div>
)

/** A group of toggle buttons. */
export const SettingsChips = ({ caption, children }: { caption: string; children: ReactNode }) => (
  <div role="group" aria-label={caption}>
    <p className="mb-1.5 text-muted-foreground">{caption}</p>
    <div className="flex flex-wrap gap-1.5">{children}</div>
  </div>
)

interface SwitchFieldProps {
  label: string
  checked: boolean
  onChange: (checked: boolean) => void
}

/**
 * The switch sits inside its label, which ties the two together without an id.
 */
export const SwitchField = ({ label, checked, onChange }: SwitchFieldProps) => (
  <Label className="min-h-7 justify-between text-caption font-normal text-muted-foreground">
    {label}
    <Switch size="sm" checked={checked} onCheckedChange={(next) => onChange(next)} />
  </Label>
)

interface SortSelectProps<Value extends string> {
  /** The button's accessible name. */
  label: string
  value: Value
  options: readonly { value: Value; label: string }[]
  onChange: (value: Value) => void
  className?: string
}

/**
 * `Value` is inferred from the props, so `onChange` receives the caller's own union of strings
 * instead of a plain string.
 */
export function SortSelect<Value extends string>({
  label,
  value,
  options,
  onChange,
  className,
}: SortSelectProps<Value>) {
  // An empty or null selection is dropped, so `onChange` is only called with a non-empty value. An
  // option whose value is an empty string could therefore never be chosen.
  return (
    <Select value={value} items={options} onValueChange={(next) => next && onChange(next)}>
      <SelectTrigger size="sm" aria-label={label} className={cn('max-w-40', className)}>
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end" alignItemWithTrigger={false} className="w-auto min-w-(--anchor-width)" />
    </Select>
  )
}

/**
 * Strings, because `SortSelect` only takes string values. A limit outside this list, such as 7,
 * matches no option.
 */
const LIMIT_OPTIONS = ['3', '5', '8', '10', '15', '20'].map((value) => ({ value, label: value }))

/** Field for the number of rows that a section shows before its "show more" button. */
export function LimitField({ value, onChange }: { value: number; onChange: (limit: number) => void }) {
  const { t } = useT('layout')
  const label = t(($) => $.panels.work.section_limit)
  // A limit of 8 is passed down as '8', and choosing '15' reports the number 15. The label is
  // given twice because the row's text is a plain span that doesn't name the select.
  return (
    <SettingsField label={label}>
      <SortSelect
        label={label}
        value={String(value)}
        options={LIMIT_OPTIONS}
        onChange={(chosen) => onChange(Number(chosen))}
      />
    </SettingsField>
  )
}
