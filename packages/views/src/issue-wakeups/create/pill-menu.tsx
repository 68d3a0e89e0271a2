/*
 * Renders a pill whose text is the label of the chosen option and whose menu reports a new choice
 * to the caller, which owns the value.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioOptions,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { ChevronDown } from 'lucide-react'

interface PillMenuProps<Value extends string> {
  /**
   * Names the pill for screen readers, together with the current option. It is not shown on
   * screen.
   */
  label: string
  /**
   * An empty string means that nothing is chosen yet.
   */
  value: Value | ''
  options: readonly { value: Value; label: string }[]
  onChange: (value: Value) => void
  placeholder?: string
}

/** A single-choice menu behind a pill. */
export function PillMenu<Value extends string>({ label, value, options, onChange, placeholder }: PillMenuProps<Value>) {
  // A value that no option has, including the empty string, leaves this undefined. The pill then
  // shows the placeholder, if there is one, in its default colour.
  const current = options.find((option) => option.value === value)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <PillButton aria-label={`${label}: ${current?.label ?? ''}`} className={cn(current && 'text-foreground')} />
        }
      >
        <span className="truncate">{current?.label ?? placeholder}</span>
        <ChevronDown size={12} aria-hidden className="flex-none text-faint-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-h-80">
        <DropdownMenuRadioOptions value={value} options={options} onChange={onChange} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
