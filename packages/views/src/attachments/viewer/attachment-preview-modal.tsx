import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useRef } from 'react'
import { useImmersiveMode } from '../../platform/immersive-mode.ts'
import { PreviewPanel, type PreviewSlots } from './preview-panel.tsx'
import type { PreviewSource } from './preview-source.ts'
import { derivePreviewState } from './preview-state.ts'

export interface AttachmentPreviewModalProps extends PreviewSlots {
  source: PreviewSource
  open: boolean
  onClose: () => void
  /** Called after the closing animation. The caller can then remove the source. */
  onExitComplete: () => void
}

const textEntry =
  'input:not([type=checkbox], [type=radio], [type=button]), textarea, select, [contenteditable=true], [contenteditable=""]'
const ownArrowKeys = `${textEntry}, video, audio, [role=slider], [role=separator], [role=tablist], [role=tree], [role=grid], [role=listbox]`
const within = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null

/** The attachment viewer as a dialog that covers the whole window. */
export function AttachmentPreviewModal({
  source,
  open,
  onClose,
  onExitComplete,
  ...slots
}: AttachmentPreviewModalProps) {
  useImmersiveMode(open)
  const { sequence, info, onOpenOverview } = slots

  const popup = useRef<HTMLDivElement>(null)
  /**
   * Whether an event comes from another dialog. Diagrams and tables of the file can be opened in dialogs that use the
   * same keys.
   */
  const isInOtherDialog = (target: EventTarget | null) => {
    const dialog = target instanceof Element && target.closest('[role=dialog], [role=alertdialog], dialog[open]')
    return Boolean(dialog) && dialog !== popup.current
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target } = event
    if (event.defaultPrevented || within(target, '[role=menu]') || isInOtherDialog(target)) return
    if (event.metaKey || event.ctrlKey || event.altKey || event.shiftKey) return
    const letters = { g: onOpenOverview, i: info?.onToggle }
    const arrows = { ArrowLeft: sequence?.onPrev, ArrowRight: sequence?.onNext }
    const act =
      arrows[key as keyof typeof arrows] && !within(target, ownArrowKeys)
        ? arrows[key as keyof typeof arrows]
        : !event.repeat && !within(target, textEntry) && letters[key.toLowerCase() as keyof typeof letters]
    if (!act) return
    event.preventDefault()
    act()
  }
  // `first`, because dialogs stop the propagation of arrow keys.
  useKeyDown(onKeyDown, { first: true, disabled: !open })

  return (
    <Dialog
      open={open}
      // Escape also closes the viewer, unless a menu or field inside it has handled the key.
      onOpenChange={(next) => {
        if (!next) onClose()
      }}
      onOpenChangeComplete={(isOpen) => {
        if (!isOpen) onExitComplete()
      }}
    >
      <DialogContent
        ref={popup}
        // The dialog itself gets the initial focus, because none of its buttons is the main one.
        initialFocus={popup}
        // The viewer is a React child of the text that contains the file. Without this, a click would also count as a
        // click on that text's row or link.
        onClick={(event) => event.stopPropagation()}
        showCloseButton={false}
        aria-label={derivePreviewState(source).filename}
        className="top-0 left-0 block size-full max-h-none max-w-none translate-none overflow-hidden rounded-none border-0 bg-[oklch(0.13_0.005_268/0.94)] p-0 shadow-none backdrop-blur-xl transition-opacity data-ending-style:scale-100 data-starting-style:scale-100 sm:max-w-none"
      >
        <PreviewPanel source={source} onClose={onClose} {...slots} />
      </DialogContent>
    </Dialog>
  )
}
