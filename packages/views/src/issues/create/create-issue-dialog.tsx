import { cn } from '@quorvel/core/lib/cn.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { useRef } from 'react'
import type { ModalProps } from '../../modals/modal-props.ts'
import { useCreateModeStore } from './create-mode-store.ts'
import { ManualCreatePanel } from './manual-create-panel.tsx'

export const manualDialogContentClass = (isExpanded: boolean): string =>
  isExpanded
    ? 'h-5/6 max-w-[min(56rem,calc(100%-1.5rem))] sm:max-w-[min(56rem,calc(100%-1.5rem))]'
    : 'h-96 max-w-[min(42rem,calc(100%-1.5rem))] sm:max-w-[min(42rem,calc(100%-1.5rem))]'

/** Arriving and leaving keep their own time; only the size takes this one. */
const sizeMotion = cn(
  'transition-[opacity,scale,max-width,height]',
  'duration-[var(--dialog-enter-duration),var(--dialog-enter-duration),200ms,200ms]',
  'ease-[var(--dialog-enter-easing),var(--dialog-enter-easing),cubic-bezier(0.23,1,0.32,1),cubic-bezier(0.23,1,0.32,1)]',
)

/** The one dialog in which issues are made. What it holds lives in the draft, so closing it loses nothing. */
export function CreateIssueDialog({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { expanded, setExpanded } = useCreateModeStore((state) => state)
  const popup = useRef<HTMLDivElement>(null)
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent
        ref={popup}
        showCloseButton={false}
        initialFocus={() => popup.current?.querySelector<HTMLElement>('[role=textbox]')}
        className={cn('flex flex-col gap-0 overflow-hidden p-0', sizeMotion, manualDialogContentClass(expanded))}
      >
        <ManualCreatePanel data={data} onClose={onClose} isExpanded={expanded} setIsExpanded={setExpanded} />
      </DialogContent>
    </Dialog>
  )
}
