import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Empty, EmptyMedia } from '@quorvel/ui/components/empty.tsx'
import type { LucideIcon } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'

/** Shown in place of a dialog that isn't built yet. */
export function PlaceholderModal({
  open,
  onClose,
  onOpenChangeComplete,
  icon: Icon,
}: ModalProps & { icon: LucideIcon }) {
  const { t } = useT('common')
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()} onOpenChangeComplete={onOpenChangeComplete}>
      <DialogContent>
        <Empty>
          <EmptyMedia>
            <Icon />
          </EmptyMedia>
          <DialogTitle className="text-body font-normal">{t(($) => $.placeholder.description)}</DialogTitle>
        </Empty>
      </DialogContent>
    </Dialog>
  )
}
