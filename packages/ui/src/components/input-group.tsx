/*
 * Draws one box around a field and its extras, and lets the parts cooperate through a shared
 * data-slot value instead of React state. The control wrappers strip the field's own border and
 * focus outline and mark it with that value. The group's `has-` classes look for the mark to show
 * focus, invalid and disabled states on the whole box. The addon looks for the same mark to decide
 * what a click should focus.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { fieldEdge } from '../lib/field-styles.ts'
import { Button, type ButtonProps } from './button.tsx'
import { Input, type InputProps } from './input.tsx'
import { SelectTrigger, SelectWidth, type SelectTriggerProps } from './select.tsx'
import { TimeInput, type TimeInputProps } from './time-input.tsx'

/** Marks the element whose focus highlights the whole group. */
const control = 'input-group-control'
/**
 * The group already dims to 50% when its control is disabled. The opacity reset here keeps the
 * control from dimming again, which would leave it at 0.5 × 0.5 = 25%.
 */
const bare =
  'rounded-none border-0 bg-transparent focus-visible:outline-none data-disabled:bg-transparent data-disabled:opacity-100'

/** Combines a field with icons, texts and buttons in one box. */
export function InputGroup({ className, ...props }: ComponentProps<'div'>) {
  // The class strings below spell out the value of `control`, so both must change together, or the
  // box stops reacting to its field.
  return (
    <div
      data-slot="input-group"
      role="group"
      className={cn(
        fieldEdge,
        'flex h-(--button-height) w-full min-w-0 items-center text-body',
        'has-[[data-slot=input-group-control]:focus-visible]:outline-2 has-[[data-slot=input-group-control]:focus-visible]:-outline-offset-1',
        'has-[[data-slot=input-group-control]:focus-visible]:outline-ring',
        'has-[[data-slot=input-group-control][aria-invalid=true]]:border-destructive',
        'has-[[data-slot=input-group-control]:disabled]:bg-surface-sunken has-[[data-slot=input-group-control]:disabled]:opacity-50',
        className,
      )}
      {...props}
    />
  )
}

export interface InputGroupAddonProps extends ComponentProps<'div'> {
  align?: 'inline-start' | 'inline-end'
}

/** Icons, texts or buttons before or after the control. A click between them focuses the control. */
export function InputGroupAddon({ align = 'inline-start', className, onClick, ...props }: InputGroupAddonProps) {
  // The order classes place the addon by `align`, whatever its position in the markup. Tab order
  // still follows the markup.
  return (
    // Keyboard and screen reader users focus the control directly.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      data-slot="input-group-addon"
      data-align={align}
      className={cn(
        'flex flex-none items-center gap-2 text-label font-normal text-muted-foreground select-none',
        'data-[align=inline-end]:order-last data-[align=inline-end]:pr-2 data-[align=inline-start]:order-first data-[align=inline-start]:pl-2',
        'has-[>button]:data-[align=inline-end]:pr-[3px] has-[>button]:data-[align=inline-start]:pl-[3px]',
        className,
      )}
      onClick={(event) => {
        onClick?.(event)
        // `closest` also catches clicks on an icon inside a button. Without this return, focus
        // would jump from the pressed element to the control.
        if ((event.target as Element).closest('button, a, input')) return
        // Only the direct parent is searched, so the addon has to be a direct child of the group.
        // With several marked elements, the first in the markup gets the focus.
        event.currentTarget.parentElement?.querySelector<HTMLElement>(`[data-slot=${control}]`)?.focus()
      }}
      {...props}
    />
  )
}

export function InputGroupText({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      data-slot="input-group-text"
      className={cn('flex items-center gap-2 text-muted-foreground [&_svg]:pointer-events-none', className)}
      {...props}
    />
  )
}

export interface InputGroupButtonProps extends Omit<ButtonProps, 'size'> {
  size?: 'xs' | 'sm' | 'icon-xs' | 'icon-sm'
}

/**
 * The default type keeps a click from submitting a surrounding form.
 */
export function InputGroupButton({ size = 'xs', variant = 'ghost', type = 'button', ...props }: InputGroupButtonProps) {
  return <Button {...{ size, variant, type }} {...props} />
}

export function InputGroupInput({ className, ...props }: InputProps) {
  // `Input` spreads its props after its own data-slot, so the value passed here wins.
  return <Input data-slot={control} className={cn(bare, 'h-full flex-1', className)} {...props} />
}

/** The trigger of a select inside an input group. It is as wide as its longest option. */
export function InputGroupSelectTrigger({ className, children, ...props }: SelectTriggerProps) {
  return (
    <SelectTrigger data-slot={control} className={cn(bare, 'h-full w-auto', className)} {...props}>
      <span className="flex min-w-0 flex-col items-stretch">
        {children}
        <SelectWidth />
      </span>
    </SelectTrigger>
  )
}

export function InputGroupTimeInput({ className, ...props }: TimeInputProps) {
  // Focus lands on inputs inside this element, so `bare` alone would not remove the outline that
  // the `has-` class handles.
  return (
    <TimeInput
      segmentSlot={control}
      className={cn(bare, 'h-full flex-1 justify-center has-[input:focus-visible]:outline-none', className)}
      {...props}
    />
  )
}
