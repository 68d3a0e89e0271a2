import { Dialog as Base } from '@base-ui/react/dialog'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useGuardedPopup } from '../hooks/use-discard-question.tsx'
import { useInitialFocus } from '../hooks/use-initial-focus.ts'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import type { PlainClass } from '../lib/plain-class.ts'
import { Button } from './button.tsx'
import { Dialog, DialogDescription, DialogTitle } from './dialog.tsx'

/** A dialog that slides in from an edge of the window. */
export const Sheet = Dialog

const motion = cn(
  'duration-(--duration-fast) ease-out data-ending-style:duration-(--dialog-exit-duration) motion-reduce:transition-none',
)

export function SheetOverlay({ className, ...props }: PlainClass<Base.Backdrop.Props>) {
  return (
    <Base.Backdrop
      data-slot="sheet-overlay"
      className={cn(
        'fixed inset-0 z-50 bg-[rgb(0_0_0/10%)] transition-opacity duration-150 ease-[cubic-bezier(0.23,1,0.32,1)]',
        'supports-backdrop-filter:backdrop-blur-[1px] motion-reduce:transition-none',
        'data-starting-style:opacity-0 data-ending-style:opacity-0',
        className,
      )}
      {...props}
    />
  )
}

export interface SheetContentProps extends PlainClass<Base.Popup.Props> {
  /** The edge of the window from which the sheet slides in. */
  side?: 'left' | 'right' | 'top' | 'bottom'
  showCloseButton?: boolean
}

export function SheetContent({
  side = 'right',
  showCloseButton = true,
  initialFocus,
  finalFocus,
  ref,
  className,
  children,
  ...props
}: SheetContentProps) {
  const { t } = useT('ui')
  const focus = usePopupFocus(finalFocus)
  const guarded = useGuardedPopup(ref)
  const firstFocus = useInitialFocus(initialFocus, guarded.popup)
  return (
    <Base.Portal>
      <SheetOverlay />
      <Base.Popup
        data-slot="sheet-content"
        data-dialog=""
        data-side={side}
        initialFocus={firstFocus}
        className={cn(
          'group/sheet fixed z-50 flex flex-col gap-4 bg-popover text-body text-popover-foreground shadow-floating outline-none',
          'transition-transform',
          motion,
          'data-[side=left]:inset-y-0 data-[side=left]:left-0 data-[side=right]:inset-y-0 data-[side=right]:right-0',
          'data-[side=bottom]:inset-x-0 data-[side=bottom]:bottom-0 data-[side=top]:inset-x-0 data-[side=top]:top-0',
          (side === 'left' || side === 'right') && 'w-3/4 sm:max-w-sm',
          'data-[side=left]:data-ending-style:-translate-x-full data-[side=left]:data-starting-style:-translate-x-full',
          'data-[side=right]:data-ending-style:translate-x-full data-[side=right]:data-starting-style:translate-x-full',
          'data-[side=top]:data-ending-style:-translate-y-full data-[side=top]:data-starting-style:-translate-y-full',
          'data-[side=bottom]:data-ending-style:translate-y-full data-[side=bottom]:data-starting-style:translate-y-full',
          className,
        )}
        {...focus}
        {...props}
        ref={guarded.ref}
      >
        {children}
        {guarded.question}
        {showCloseButton && (
          <Base.Close render={<Button variant="ghost" size="icon-sm" className="absolute top-3 right-3" />}>
            <X />
            <span className="sr-only">{t(($) => $.kit.close)}</span>
          </Base.Close>
        )}
      </Base.Popup>
    </Base.Portal>
  )
}

export function SheetHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="sheet-header" className={cn('flex flex-col gap-1.5 p-4', className)} {...props} />
}

export const SheetTitle = (props: ComponentProps<typeof DialogTitle>) => (
  <DialogTitle data-slot="sheet-title" {...props} />
)
export const SheetDescription = (props: ComponentProps<typeof DialogDescription>) => (
  <DialogDescription data-slot="sheet-description" {...props} />
)
