import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, type KeyboardEvent, type Ref } from 'react'
import { clampSegment, wrapSegment } from '../lib/time-segments.ts'

/** How long a first digit waits for its second. */
const secondDigitMs = 2000

export interface SegmentInputProps {
  /** Two digits. */
  value: string
  min: number
  max: number
  clearTo: number
  onValueChange: (text: string) => void
  /** Moves the focus to the neighbour on that side, where there is one. */
  onLeftFocus?: () => void
  onRightFocus?: () => void
  disabled?: boolean
  ariaLabel: string
  /** Becomes the element's `data-slot`. */
  slot?: string
  autoFocus?: boolean
  ref?: Ref<HTMLInputElement>
}

/** Two digits of a time, changed by typing and by the arrow keys. It shows only what its owner passes in. */
export function SegmentInput({
  value,
  min,
  max,
  clearTo,
  onValueChange,
  onLeftFocus,
  onRightFocus,
  disabled,
  ariaLabel,
  slot,
  autoFocus,
  ref,
}: SegmentInputProps) {
  const element = useRef<HTMLInputElement>(null)
  useImperativeHandle(ref, () => element.current!)
  const firstDigit = useRef<{ digit: string; timer: ReturnType<typeof setTimeout> }>(undefined)

  const dropFirstDigit = () => {
    clearTimeout(firstDigit.current?.timer)
    firstDigit.current = undefined
  }
  useEffect(() => () => clearTimeout(firstDigit.current?.timer), [])

  useEffect(() => {
    if (autoFocus) element.current?.focus()
  }, [autoFocus])

  // A new value would leave the caret in the middle of the two digits.
  useLayoutEffect(() => {
    if (document.activeElement === element.current) element.current?.select()
  })

  const type = (digit: string) => {
    const first = firstDigit.current?.digit
    dropFirstDigit()
    onValueChange(clampSegment((first ?? '') + digit, min, max))
    if (first !== undefined) onRightFocus?.()
    else firstDigit.current = { digit, timer: setTimeout(dropFirstDigit, secondDigitMs) }
  }

  const onKeyDown = (event: KeyboardEvent) => {
    const { key } = event
    if (event.ctrlKey || event.metaKey || event.altKey || key === 'Tab') return
    const act = {
      ArrowRight: () => onRightFocus?.(),
      ArrowLeft: () => onLeftFocus?.(),
      ArrowUp: () => step(1),
      ArrowDown: () => step(-1),
      Backspace: clear,
      Delete: clear,
    }[key]
    if (act) act()
    else if (/^\d$/.test(key)) type(key)
    else return
    event.preventDefault()
  }
  const step = (by: number) => {
    dropFirstDigit()
    onValueChange(wrapSegment(String(Number.parseInt(value, 10) + by), min, max))
  }
  const clear = () => {
    dropFirstDigit()
    onValueChange(String(clearTo).padStart(2, '0'))
  }

  return (
    <input
      ref={element}
      data-slot={slot}
      type="text"
      inputMode="numeric"
      maxLength={2}
      aria-label={ariaLabel}
      autoComplete="off"
      disabled={disabled}
      value={value}
      onChange={() => {}} // typed digits arrive as keys
      onFocus={(event) => event.currentTarget.select()}
      onBlur={dropFirstDigit}
      onKeyDown={onKeyDown}
      className={cn(
        'w-6 rounded-xs text-center tabular-nums caret-transparent outline-none',
        'selection:bg-transparent focus:bg-primary focus:text-primary-foreground focus:selection:text-primary-foreground',
      )}
    />
  )
}
