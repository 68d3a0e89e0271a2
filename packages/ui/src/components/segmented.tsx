import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { SegmentIndicator } from './segment-indicator.tsx'

interface SegmentsProps<Value> {
  options: readonly { value: Value; label: ReactNode }[]
  value: Value
  onPress: (value: Value) => void
  label?: string
  className?: string
  buttonClassName?: string
}

function Segments<Value extends string | number | boolean>({
  options,
  value,
  onPress,
  label,
  className,
  buttonClassName,
}: SegmentsProps<Value>) {
  return (
    <div
      role="group"
      aria-label={label}
      data-slot="segmented"
      className={cn('relative isolate gap-0.5 rounded-button bg-muted p-0.5 [anchor-scope:--chosen]', className)}
    >
      {options.some((option) => option.value === value) && <SegmentIndicator />}
      {options.map((option) => (
        <button
          key={String(option.value)}
          type="button"
          aria-pressed={option.value === value}
          className={cn(
            'flex h-[calc(var(--button-height-sm)-4px)] min-w-0 items-center justify-center gap-1.5 px-2.5',
            'rounded-[calc(var(--button-radius)-2px)] text-caption font-medium whitespace-nowrap text-muted-foreground',
            'transition-colors select-none hover:text-foreground aria-pressed:text-foreground',
            'aria-pressed:[anchor-name:--chosen] [&>svg]:size-3.5',
            buttonClassName,
          )}
          onClick={() => onPress(option.value)}
        >
          {option.label}
        </button>
      ))}
    </div>
  )
}

export interface SegmentedProps<Value> {
  value: Value
  /** Called with the clicked option, even if it is already selected. */
  onChange: (value: Value) => void
  options: readonly { value: Value; label: ReactNode }[]
  /** The accessible name of the group. */
  label: string
  className?: string
}

/** Switches the content of a card. In a page header, use outline buttons instead. */
export const Segmented = <Value extends string | number | boolean>({
  onChange,
  className,
  ...props
}: SegmentedProps<Value>) => <Segments onPress={onChange} className={cn('inline-flex w-fit', className)} {...props} />

export interface SegmentedToggleProps<Key> {
  value: Key
  options: readonly (readonly [key: Key, label: ReactNode])[]
  /** Called with the clicked option, but not if it is already selected. */
  onChange: (key: Key) => void
  /** The accessible name of the group, if no visible label exists. */
  label?: string
  className?: string
  buttonClassName?: string
}

/** A choice in forms and settings, with equally wide options over the full width. */
export const SegmentedToggle = <Key extends string | number | boolean>({
  value,
  options,
  onChange,
  className,
  ...props
}: SegmentedToggleProps<Key>) => (
  <Segments
    value={value}
    options={options.map(([key, label]) => ({ value: key, label }))}
    onPress={(key) => key !== value && onChange(key)}
    className={cn('grid w-full auto-cols-fr grid-flow-col', className)}
    {...props}
  />
)
