import { Dialog as Base } from '@base-ui/react/dialog'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { X } from 'lucide-react'
import { createContext, use, useState, type ComponentProps, type ReactNode } from 'react'
import { ReportBusyContext, useBlocksClosing } from '../hooks/use-blocks-closing.ts'
import { useDiscardQuestion, useGuardedPopup, type UnsavedTextProps } from '../hooks/use-discard-question.tsx'
import { useInitialFocus } from '../hooks/use-initial-focus.ts'
import { usePopupFocus } from '../hooks/use-popup-focus.tsx'
import { useReadOnlyWhileSaving } from '../hooks/use-read-only-while-saving.ts'
import { dialogMotion, dialogSurface, overlay } from '../lib/dialog-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { Button } from './button.tsx'
import { SafeAreaLayer } from './safe-area-layer.tsx'

/**
 * Presses on the document element are ignored, because they come from a scroll bar or from an extension's overlay that
 * was just removed.
 */
const isDocumentRoot = (target: EventTarget | null) => target === document.documentElement || target === document.body

const BusyContext = createContext(false)

export interface DialogProps extends Omit<Base.Root.Props, 'actionsRef' | 'children'>, UnsavedTextProps {
  /**
   * Set it during an operation that can't be interrupted. The dialog then stays open, unless the operation takes long. A form in
   * the dialog can use `useIsBusy` instead.
   */
  isBusy?: boolean
  children?: ReactNode
}

/** Asks before typed text is discarded by Escape, the close button or a press beside the dialog. */
export function Dialog({ onOpenChange, modal = true, isBusy = false, isChanged, children, ...props }: DialogProps) {
  const { guard, actionsRef, ...text } = useDiscardQuestion(onOpenChange, isChanged)
  const [isFormBusy, setFormBusy] = useState(false)
  const isBlocked = useBlocksClosing(isBusy || isFormBusy)
  return (
    <Base.Root
      modal={modal}
      actionsRef={actionsRef}
      onOpenChange={(open, details) => {
        const isOutsidePage = modal && details.reason === 'outside-press' && isDocumentRoot(details.event.target)
        // A double click on the button that opens the dialog must not close it again.
        const isDoubleClick = details.reason === 'outside-press' && details.event.detail > 1
        if (!open && (isBlocked || isOutsidePage || isDoubleClick)) details.cancel()
        else text.onOpenChange(open, details)
      }}
      {...props}
    >
      <ReportBusyContext value={setFormBusy}>
        <BusyContext value={isBlocked}>{guard(children)}</BusyContext>
      </ReportBusyContext>
    </Base.Root>
  )
}

export function DialogTrigger(props: Base.Trigger.Props) {
  return <Base.Trigger data-slot="dialog-trigger" {...props} />
}

export const DialogClose = Base.Close
export const DialogPortal = Base.Portal

/** The backdrop behind a dialog. With `forceRender`, nested dialogs have one too. */
export function DialogOverlay({ className, ...props }: PlainClass<Base.Backdrop.Props>) {
  return (
    <Base.Backdrop
      data-slot="dialog-overlay"
      forceRender
      // After a double click on the button that opens the dialog, its first field must still have the focus.
      onMouseDown={(event) => event.preventDefault()}
      className={cn(overlay, className)}
      {...props}
    />
  )
}

export interface DialogContentProps extends PlainClass<Base.Popup.Props> {
  showCloseButton?: boolean
}

export function DialogContent({
  showCloseButton: hasCloseButton = true,
  initialFocus,
  finalFocus,
  ref,
  className,
  children,
  ...props
}: DialogContentProps) {
  const { t } = useT('ui')
  const showCloseButton = !use(BusyContext) && hasCloseButton
  const focus = usePopupFocus(finalFocus)
  const guarded = useGuardedPopup(ref)
  const firstFocus = useInitialFocus(initialFocus, guarded.popup)
  return (
    <DialogPortal>
      <DialogOverlay />
      <SafeAreaLayer>
        <Base.Popup
          data-slot="dialog-content"
          data-dialog=""
          initialFocus={firstFocus}
          data-closable={showCloseButton || undefined}
          // The scroll padding keeps a focused field from being covered by the footer.
          className={cn(dialogSurface, dialogMotion, 'group/dialog scroll-pb-16 sm:max-w-md', className)}
          {...focus}
          {...props}
          ref={guarded.ref}
        >
          {children}
          {guarded.question}
          {showCloseButton && (
            <Base.Close
              data-slot="dialog-close"
              render={<Button variant="ghost" size="icon-sm" className="absolute top-4 right-4" />}
            >
              <X />
              <span className="sr-only">{t(($) => $.kit.close)}</span>
            </Base.Close>
          )}
        </Base.Popup>
      </SafeAreaLayer>
    </DialogPortal>
  )
}

/** The dialog's title area, with space for the close button in the corner. */
export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-header"
      className={cn('flex flex-col gap-1.5 group-data-closable/dialog:pr-8', className)}
      {...props}
    />
  )
}

export function DialogTitle({ className, ...props }: PlainClass<Base.Title.Props>) {
  return <Base.Title data-slot="dialog-title" className={cn('text-title wrap-anywhere', className)} {...props} />
}

export function DialogDescription({ className, ...props }: PlainClass<Base.Description.Props>) {
  return (
    <Base.Description
      data-slot="dialog-description"
      className={cn('text-body text-pretty wrap-anywhere text-muted-foreground', className)}
      {...props}
    />
  )
}

export interface DialogFooterProps extends ComponentProps<'div'> {
  showCloseButton?: boolean
}

/**
 * The dialog's buttons. They stay in view while the dialog scrolls. While one of them is loading, the dialog's text
 * fields are read-only.
 */
export function DialogFooter({ showCloseButton = false, className, children, ...props }: DialogFooterProps) {
  const { t } = useT('ui')
  const footer = useReadOnlyWhileSaving()
  return (
    <div
      ref={footer}
      data-slot="dialog-footer"
      className={cn(
        'sticky -bottom-5 z-1 -mx-5 -mb-5 flex flex-col-reverse gap-2 border-t border-border bg-surface-sunken px-5 py-3',
        'sm:flex-row sm:flex-wrap sm:justify-end',
        className,
      )}
      {...props}
    >
      {children}
      {showCloseButton && <Base.Close render={<Button variant="outline" />}>{t(($) => $.kit.close)}</Base.Close>}
    </div>
  )
}
