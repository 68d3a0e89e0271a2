/*
 * Supplies the controls that sit inside a clickable row: icon buttons and an inline confirmation
 * with two buttons. All of them spread the handlers of `rowButtonProps`, so a click runs the
 * button's action and doesn't bubble to the row's own click handler.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { isInOtherPopup } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import type { LucideIcon } from 'lucide-react'
import { useRef, type MouseEvent, type SyntheticEvent } from 'react'

/** Event handlers for a button in a row. They prevent a click from also focusing or selecting the row. */
export const rowButtonProps = (act: () => void) => ({
  onPointerDown: (event: SyntheticEvent) => {
    // Cancelling the pointer press doesn't cancel the click that follows it, so `act` can wait for
    // `onClick`, which also covers activating the button with the keyboard.
    event.preventDefault()
    event.stopPropagation()
  },
  onClick: (event: MouseEvent) => {
    event.stopPropagation()
    act()
  },
})

interface RowActionProps {
  icon: LucideIcon
  label: string
  onClick: () => void
  danger?: boolean | undefined
}

/** A button that is shown while its row is hovered. */
export const RowAction = ({ icon: Icon, label, onClick, danger = false }: RowActionProps) => (
  <DeferredTooltip
    content={label}
    openOnFocus
    trigger={
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label={label}
        className={cn(danger && 'hover:text-destructive focus-visible:text-destructive')}
        {...rowButtonProps(onClick)}
      >
        <Icon size={16} aria-hidden />
      </Button>
    }
  />
)

interface ConfirmRowProps {
  label: string
  cancelText: string
  confirmText: string
  /**
   * While true, both buttons are disabled and Escape is ignored, so a confirmed action can't be
   * cancelled from here.
   */
  pending: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** A confirmation inside a row, which replaces the second line. Escape cancels it, unless another popup is in use. */
export function ConfirmRow({ label, cancelText, confirmText, pending, onCancel, onConfirm }: ConfirmRowProps) {
  // Gives the Escape check this confirmation's own element to compare with the target of the key
  // press.
  const ref = useRef<HTMLDivElement>(null)
  useKeyDown(
    (event) => {
      if (event.key !== 'Escape' || pending || isInOtherPopup(event.target, ref.current)) return
      // Stops the key press before cancelling, so that it doesn't travel on and also close, for
      // example, a popup around the row.
      event.stopPropagation()
      onCancel()
    },
    { first: true },
  )
  const buttonClass = 'h-4.5 flex-none rounded-xs px-1 font-medium hover:underline disabled:opacity-50'
  return (
    <div ref={ref} className="flex min-w-0 items-center gap-1 text-caption text-destructive">
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <button
        type="button"
        disabled={pending}
        className={cn(buttonClass, 'text-muted-foreground')}
        {...rowButtonProps(onCancel)}
      >
        {cancelText}
      </button>
      <button type="button" disabled={pending} className={buttonClass} {...rowButtonProps(onConfirm)}>
        {confirmText}
      </button>
    </div>
  )
}
