import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'
import { useState, type ComponentType, type KeyboardEvent } from 'react'

export interface NumberFieldProps {
  /** The current value, which is an integer. */
  value: number
  min: number
  max: number
  /** Called with the new value. It is always an integer within the limits. */
  onCommit: (value: number) => void
  className?: string
  ariaLabel?: string
  autoFocus?: boolean
  /** The input component. Set it to use the field inside an input group, for example. */
  component?: ComponentType<InputProps>
}

const numberIn = (text: string): number | null => (/^\s*\d+\s*$/.test(text) ? Number(text) : null)

/**
 * A field for a small whole number. Invalid intermediate values aren't committed while typing, so that a user can
 * type "24" although "2" is too small.
 */
export function NumberField({
  value,
  min,
  max,
  onCommit,
  className,
  ariaLabel,
  autoFocus,
  component: Field = Input,
}: NumberFieldProps) {
  const [text, setText] = useState(String(value))
  const [shownValue, setShownValue] = useState(value)
  if (shownValue !== value) {
    setShownValue(value)
    if (numberIn(text) !== value) setText(String(value))
  }
  const clamp = (number: number) => Math.min(max, Math.max(min, number))
  const commit = (next: number) => {
    if (next !== value) onCommit(next)
  }

  const settle = () => {
    const next = clamp(numberIn(text) ?? value)
    setText(String(next))
    commit(next)
  }
  const step = (event: KeyboardEvent<HTMLInputElement>) => {
    const direction = event.key === 'ArrowUp' ? 1 : event.key === 'ArrowDown' ? -1 : 0
    if (direction === 0) return
    event.preventDefault()
    const typed = numberIn(text)
    let next = typed !== null && typed !== clamp(typed) ? clamp(typed) : (typed ?? value) + direction
    if (next > max) next = min
    if (next < min) next = max
    setText(String(next))
    commit(next)
  }
  return (
    <Field
      inputMode="numeric"
      autoComplete="off"
      value={text}
      className={className}
      aria-label={ariaLabel}
      // oxlint-disable-next-line jsx-a11y/no-autofocus -- the caller decides
      autoFocus={autoFocus}
      onFocus={(event) => event.currentTarget.select()}
      onChange={({ currentTarget }) => {
        setText(currentTarget.value)
        const typed = numberIn(currentTarget.value)
        if (typed !== null && typed === clamp(typed)) commit(typed)
      }}
      onKeyDown={(event) => (event.key === 'Enter' ? settle() : step(event))}
      onBlur={settle}
    />
  )
}
