import { OTPField as Base } from '@base-ui/react/otp-field'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useState, type ComponentProps } from 'react'
import type { PlainClass } from '../lib/plain-class.ts'

/**
 * An input for a one-time code, with one character in each slot. Pasting fills all slots. `onValueComplete` is called
 * when none is empty. Use `id` to connect a label.
 */
export function InputOTP({ className, ...props }: PlainClass<Base.Root.Props>) {
  return (
    <Base.Root
      data-slot="input-otp"
      spellCheck={false}
      className={cn('flex items-center gap-2 data-disabled:opacity-50', className)}
      {...props}
    />
  )
}

/** Groups slots into one strip. */
export function InputOTPGroup({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="input-otp-group" className={cn('group/otp flex items-center', className)} {...props} />
}

export interface InputOTPSlotProps extends PlainClass<Base.Input.Props> {
  /** The slot's position in the code, starting at 0. */
  index: number
}

export function InputOTPSlot({ index, className, onFocus, onBlur, ...props }: InputOTPSlotProps) {
  const { t } = useT('ui')
  const [active, setActive] = useState(false)
  return (
    <Base.Input
      data-slot="input-otp-slot"
      data-active={active || undefined}
      // The first slot has the label of the whole field.
      aria-label={index > 0 ? t(($) => $.kit.code_character, { position: index + 1 }) : undefined}
      onFocus={(event) => {
        setActive(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setActive(false)
        onBlur?.(event)
      }}
      className={cn(
        '-ml-px size-10 border border-input bg-surface text-center text-title-sm tabular-nums first:ml-0 first:rounded-l-input last:rounded-r-input',
        'hover:border-muted-foreground focus-visible:relative focus-visible:z-10 focus-visible:-outline-offset-1',
        'aria-invalid:border-destructive group-aria-invalid/otp:border-destructive',
        className,
      )}
      {...props}
    />
  )
}
