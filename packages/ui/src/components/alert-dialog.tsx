import { AlertDialog as Base } from '@base-ui/react/alert-dialog'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import { useReadOnlyWhileSaving } from '../hooks/use-read-only-while-saving.ts'
import { dialogMotion, dialogSurface, overlay } from '../lib/dialog-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { Button, type ButtonProps } from './button.tsx'
import { SafeAreaLayer } from './safe-area-layer.tsx'

/** A confirmation dialog. The caller controls its open state and can prevent it from closing. */
export const AlertDialog = Base.Root

export function AlertDialogTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-slot="alert-dialog-trigger" {...props} />
}

export interface AlertDialogContentProps extends PlainClass<Base.Popup.Props> {
  size?: 'default' | 'sm'
}

export function AlertDialogContent({ size = 'default', finalFocus, className, ...props }: AlertDialogContentProps) {
  const focus = usePopupFocus(finalFocus)
  return (
    <Base.Portal>
      <Base.Backdrop data-slot="alert-dialog-overlay" forceRender className={overlay} />
      <SafeAreaLayer>
        <Base.Popup
          data-slot="alert-dialog-content"
          data-size={size}
          className={cn(
            dialogSurface,
            dialogMotion,
            'group/alert-dialog max-w-[min(20rem,calc(100%-2rem))] data-[size=default]:sm:max-w-sm',
            className,
          )}
          {...focus}
          {...props}
        />
      </SafeAreaLayer>
    </Base.Portal>
  )
}

export function AlertDialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="alert-dialog-header" className={cn('grid gap-1.5', className)} {...props} />
}

export function AlertDialogTitle({ className, ...props }: PlainClass<Base.Title.Props>) {
  return (
    <Base.Title data-slot="alert-dialog-title" className={cn('text-title-sm wrap-anywhere', className)} {...props} />
  )
}

export function AlertDialogDescription({ className, ...props }: PlainClass<Base.Description.Props>) {
  return (
    <Base.Description
      data-slot="alert-dialog-description"
      className={cn(
        'text-body text-balance wrap-anywhere text-muted-foreground [&_a]:underline [&_a]:underline-offset-3',
        className,
      )}
      {...props}
    />
  )
}

export function AlertDialogFooter({ className, ...props }: ComponentProps<'div'>) {
  const footer = useReadOnlyWhileSaving()
  return (
    <div
      ref={footer}
      data-slot="alert-dialog-footer"
      className={cn(
        '-mx-5 -mb-5 flex flex-col-reverse gap-2 border-t border-border bg-surface-sunken px-5 py-3',
        'group-data-[size=sm]/alert-dialog:grid group-data-[size=sm]/alert-dialog:grid-cols-2',
        'sm:flex-row sm:flex-wrap sm:justify-end',
        className,
      )}
      {...props}
    />
  )
}

/** The cancel button, which closes the dialog. */
export function AlertDialogCancel({ variant = 'outline', size = 'default', ...props }: ButtonProps) {
  return <Base.Close data-slot="alert-dialog-cancel" render={<Button {...{ variant, size }} {...props} />} />
}

/** The button for the action. It doesn't close the dialog: the caller does when the action has succeeded. */
export function AlertDialogAction(props: ButtonProps) {
  return <Button {...props} />
}
