import { cn } from '@quorvel/core/lib/cn.ts'
import { twoDigits } from '@quorvel/core/lib/two-digits.ts'
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, type KeyboardEvent, type Ref } from 'react'
import { clampSegment, wrapSegment } from '../lib/time-segments.ts'

/** After the first digit, how long in milliseconds the segment waits for a second one. */
const secondDigitMs = 2000

export interface SegmentInputProps {
  /** The displayed number, always with two digits. */
  value: string
  min: number
  max: number
  clearTo: number
  onValueChange: (text: string) => void
  /** Called when the focus should move to the previous or next segment. Omit it if there is none. */
  onLeftFocus?: () => void
  onRightFocus?: () => void
  disabled?: boolean
  ariaLabel: string
  /** The element's `data-slot`. */
  slot?: string
  autoFocus?: boolean
  ref?: Ref<HTMLInputElement>
}

/** The hours or minutes of a time input, changed by typing or arrow keys. A controlled component. */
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

  // Selects the text again, because a new value would place the caret between the digits.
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
    const toRight = () => onRightFocus?.()
    const act = {
      ArrowRight: toRight,
      // As in 8:45, 8.45 or 8 45.
      ':': toRight,
      '.': toRight,
      ' ': toRight,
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
    onValueChange(twoDigits(clearTo))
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
      onChange={() => {}} // typed digits are handled by `onKeyDown`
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
