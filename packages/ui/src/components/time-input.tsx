import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Clock } from 'lucide-react'
import { useRef } from 'react'
import { fieldEdge } from '../lib/field-styles.ts'
import { readTime } from '../lib/time-segments.ts'
import { SegmentInput } from './segment-input.tsx'

export interface TimeInputProps {
  /**
   * A time such as "08:30". An invalid time is shown as the nearest valid one, which is returned with the next change.
   */
  value?: string | null
  onChange: (text: string) => void
  disabled?: boolean
  className?: string
  showIcon?: boolean
  /** Hides the minutes. They are kept in the value. */
  hourOnly?: boolean
  hourMin?: number
  /** The hour that Backspace sets. Defaults to `hourMin`. */
  hourClearTo?: number
  hourLabel?: string
  minuteLabel?: string
  /** The `data-slot` of both segments. */
  segmentSlot?: string
  autoFocus?: boolean
}

export function TimeInput({
  value,
  onChange,
  disabled = false,
  className,
  showIcon = true,
  hourOnly = false,
  hourMin = 0,
  hourClearTo = hourMin,
  hourLabel,
  minuteLabel,
  segmentSlot,
  autoFocus,
}: TimeInputProps) {
  const { t } = useT('ui')
  const hourElement = useRef<HTMLInputElement>(null)
  const minuteElement = useRef<HTMLInputElement>(null)
  const { hour, minute } = readTime(value, hourMin)
  const shared = { disabled, slot: segmentSlot }
  return (
    // The click handler only focuses a segment when the space beside it is clicked. Keyboard and screen reader users
    // focus the segments directly.
    <div
      data-slot="time-input"
      data-disabled={disabled || undefined}
      role="presentation"
      onPointerDown={(event) => {
        if (disabled || event.target instanceof HTMLInputElement) return
        event.preventDefault()
        hourElement.current?.focus()
      }}
      className={cn(
        fieldEdge,
        'inline-flex h-(--button-height) items-center px-[9px] text-body data-disabled:pointer-events-none',
        'has-[input:focus-visible]:outline-2 has-[input:focus-visible]:-outline-offset-1 has-[input:focus-visible]:outline-ring',
        className,
      )}
    >
      {showIcon && <Clock size={14} className="pointer-events-none mr-1.5 text-muted-foreground" />}
      <SegmentInput
        {...shared}
        ref={hourElement}
        value={hour}
        min={hourMin}
        max={23}
        clearTo={hourClearTo}
        onValueChange={(text) => onChange(`${text}:${minute}`)}
        onRightFocus={() => minuteElement.current?.focus()}
        ariaLabel={hourLabel ?? t(($) => $.kit.hour)}
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the caller's wish
        autoFocus={autoFocus}
      />
      {!hourOnly && (
        <>
          <span className="pointer-events-none">:</span>
          <SegmentInput
            {...shared}
            ref={minuteElement}
            value={minute}
            min={0}
            max={59}
            clearTo={0}
            onValueChange={(text) => onChange(`${hour}:${text}`)}
            onLeftFocus={() => hourElement.current?.focus()}
            ariaLabel={minuteLabel ?? t(($) => $.kit.minute)}
          />
        </>
      )}
    </div>
  )
}
