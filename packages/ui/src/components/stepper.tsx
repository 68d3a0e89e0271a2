import { cn } from '@quorvel/core/lib/cn.ts'
import { createContext, use, useMemo, useState, type ComponentProps, type ReactNode } from 'react'

type Orientation = 'horizontal' | 'vertical'
type StepState = 'completed' | 'active' | 'inactive'

interface StepperContext {
  active: number
  orientation: Orientation
  indicators: Partial<Record<StepState | 'loading', ReactNode>>
}

const Context = createContext<StepperContext>({ active: 1, orientation: 'horizontal', indicators: {} })

export interface StepperProps
  extends Omit<ComponentProps<'div'>, 'defaultValue'>, Partial<Omit<StepperContext, 'active'>> {
  /** The active step, starting at 1. */
  value?: number
  defaultValue?: number
  onValueChange?: (value: number) => void
}

const Change = createContext<(value: number) => void>(() => {})

/** A list of steps. Stores the active step itself unless `value` is set. */
export function Stepper({
  value,
  defaultValue = 1,
  onValueChange,
  orientation = 'horizontal',
  indicators,
  role = 'tablist',
  ...props
}: StepperProps) {
  const [own, setOwn] = useState(defaultValue)
  const active = value ?? own
  const context = useMemo(
    () => ({ active, orientation, indicators: indicators ?? {} }),
    [active, orientation, indicators],
  )
  const change = (next: number) => {
    if (value === undefined) setOwn(next)
    onValueChange?.(next)
  }
  return (
    <Context value={context}>
      <Change value={change}>
        <div role={role} aria-orientation={orientation} data-slot="stepper" {...props} />
      </Change>
    </Context>
  )
}

/** Arrow keys move through the enabled steps and wrap around. Home and End go to the first and last one. */
function moveFocus(trigger: HTMLElement, key: string, orientation: Orientation): boolean {
  const [back, on] = orientation === 'vertical' ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight']
  const stepper = trigger.closest('[data-slot=stepper]')
  const triggers = [...(stepper?.querySelectorAll<HTMLElement>('[data-slot=stepper-trigger]:not(:disabled)') ?? [])]
  const at = triggers.indexOf(trigger)
  const target = { [back]: at - 1, [on]: (at + 1) % triggers.length, Home: 0, End: -1 }[key]
  if (target === undefined) return false
  triggers.at(target)?.focus()
  return true
}

/** The list of steps, horizontal or vertical. */
export function StepperNav({ className, ...props }: ComponentProps<'div'>) {
  const { orientation } = use(Context)
  return (
    <div
      data-slot="stepper-nav"
      className={cn('flex', orientation === 'vertical' ? 'flex-col' : 'w-full flex-row items-center', className)}
      {...props}
    />
  )
}

interface StepContext {
  step: number
  state: StepState
  isLoading: boolean
  disabled: boolean
}

const Step = createContext<StepContext>({ step: 1, state: 'inactive', isLoading: false, disabled: false })

export interface StepperItemProps extends ComponentProps<'div'> {
  /** The step's number, starting at 1. */
  step: number
  completed?: boolean
  disabled?: boolean
  /** Shows the stepper's loading indicator, but only while the step is active. */
  loading?: boolean
}

export function StepperItem({
  step,
  completed = false,
  disabled = false,
  loading = false,
  ...props
}: StepperItemProps) {
  const { active } = use(Context)
  const state = completed || step < active ? 'completed' : step === active ? 'active' : 'inactive'
  const isLoading = loading && step === active
  const context = useMemo(() => ({ step, state, isLoading, disabled }) as const, [step, state, isLoading, disabled])
  return (
    <Step value={context}>
      <div
        data-slot="stepper-item"
        data-state={state}
        data-loading={isLoading || undefined}
        aria-current={step === active ? 'step' : undefined}
        {...props}
      />
    </Step>
  )
}

/** The button of a step, which makes that step the active one. */
export function StepperTrigger({ onClick, onKeyDown, ...props }: ComponentProps<'button'>) {
  const change = use(Change)
  const { orientation } = use(Context)
  const { step, disabled } = use(Step)
  return (
    <button
      type="button"
      data-slot="stepper-trigger"
      disabled={disabled}
      onClick={(event) => {
        onClick?.(event)
        if (!event.defaultPrevented) change(step)
      }}
      onKeyDown={(event) => {
        onKeyDown?.(event)
        if (!event.defaultPrevented && moveFocus(event.currentTarget, event.key, orientation)) event.preventDefault()
      }}
      {...props}
    />
  )
}

export function StepperIndicator({ className, children, ...props }: ComponentProps<'span'>) {
  const { indicators } = use(Context)
  const { state, isLoading } = use(Step)
  return (
    <span
      data-slot="stepper-indicator"
      data-state={state}
      className={cn(
        'flex size-6 flex-none items-center justify-center rounded-full bg-muted text-caption text-muted-foreground',
        'data-[state=active]:bg-primary data-[state=active]:text-primary-foreground',
        'data-[state=completed]:bg-primary data-[state=completed]:text-primary-foreground',
        className,
      )}
      {...props}
    >
      {(isLoading && indicators.loading) || indicators[state] || children}
    </span>
  )
}

export function StepperSeparator({ className, ...props }: ComponentProps<'span'>) {
  const { orientation } = use(Context)
  return (
    <span
      aria-hidden
      data-slot="stepper-separator"
      className={cn('block bg-border', orientation === 'vertical' ? 'h-12 w-0.5' : 'h-0.5 flex-1', className)}
      {...props}
    />
  )
}

export const StepperTitle = ({ className, ...props }: ComponentProps<'span'>) => (
  <span data-slot="stepper-title" className={cn('text-label', className)} {...props} />
)
