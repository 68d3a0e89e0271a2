import { Popover as Base } from '@base-ui/react/popover'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import {
  ContextMenuOwnerProvider,
  useContextMenuOwner,
  useContextMenuOwnerRef,
} from '../hooks/use-context-menu-owner.tsx'
import { useDiscardQuestion, useGuardedPopup, type UnsavedTextProps } from '../hooks/use-discard-question.tsx'
import { useInitialFocus } from '../hooks/use-initial-focus.ts'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import type { PlainClass } from '../lib/plain-class.ts'
import { popupMotion, popupSurface } from '../lib/popup.ts'

export interface PopoverProps extends Omit<Base.Root.Props, 'actionsRef' | 'children'>, UnsavedTextProps {
  /** Saves what was typed when the popover closes by Tab or a press beside it. It then doesn't ask. */
  onLeave?: () => void
  children?: ReactNode
}

/** Asks before typed text is discarded by Escape or a press beside the popover. */
export function Popover({ onOpenChange, isChanged, onLeave, children, ...props }: PopoverProps) {
  const { guard, actionsRef, ...text } = useDiscardQuestion(onOpenChange, isChanged, onLeave)
  const owner = useContextMenuOwner(text.onOpenChange)
  return (
    <Base.Root actionsRef={actionsRef} onOpenChange={owner.onOpenChange} {...props}>
      <ContextMenuOwnerProvider register={owner.register}>{guard(children)}</ContextMenuOwnerProvider>
    </Base.Root>
  )
}

export function PopoverTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-slot="popover-trigger" {...props} />
}

export interface PopoverContentProps
  extends
    PlainClass<Base.Popup.Props>,
    Pick<Base.Positioner.Props, 'side' | 'sideOffset' | 'align' | 'alignOffset' | 'anchor' | 'collisionAvoidance'> {
  /** Keeps the closed popup mounted. */
  keepMounted?: boolean
}

export function PopoverContent({
  side = 'bottom',
  sideOffset = 4,
  align = 'center',
  alignOffset = 0,
  anchor,
  collisionAvoidance,
  keepMounted,
  initialFocus,
  finalFocus,
  ref,
  className,
  children,
  ...props
}: PopoverContentProps) {
  const focus = usePopupFocus(finalFocus)
  const guarded = useGuardedPopup(ref)
  const firstFocus = useInitialFocus(initialFocus, guarded.popup)
  const claim = useContextMenuOwnerRef()
  return (
    <Base.Portal keepMounted={keepMounted}>
      <Base.Positioner
        ref={claim}
        {...{ side, sideOffset, align, alignOffset, anchor, collisionAvoidance }}
        className="z-50"
      >
        <Base.Popup
          data-slot="popover-content"
          initialFocus={firstFocus}
          className={cn(
            popupSurface,
            popupMotion,
            'flex max-h-(--available-height) w-72 max-w-(--available-width) flex-col gap-3 rounded-popover p-3 text-body',
            className,
          )}
          {...focus}
          {...props}
          ref={guarded.ref}
        >
          {children}
          {guarded.question}
        </Base.Popup>
      </Base.Positioner>
    </Base.Portal>
  )
}

export function PopoverTitle({ className, ...props }: PlainClass<Base.Title.Props>) {
  return <Base.Title data-slot="popover-title" className={cn('text-title-sm', className)} {...props} />
}

export function PopoverDescription({ className, ...props }: PlainClass<Base.Description.Props>) {
  return (
    <Base.Description
      data-slot="popover-description"
      className={cn('text-label font-normal text-muted-foreground', className)}
      {...props}
    />
  )
}
