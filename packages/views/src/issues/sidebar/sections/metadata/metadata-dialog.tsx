/*
 * Shows all metadata of an issue in a dialog that can grow to nearly the full window. The parent
 * owns whether it is open, while the expanded size is state of this component. Closing by the
 * button and closing by the dialog itself take the same path, which resets the size and then tells
 * the parent. The entries scroll inside the dialog, so the header with its buttons stays in place.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Maximize2, Minimize2, X } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { MetadataEntries } from './metadata-entries.tsx'

interface MetadataDialogProps {
  metadata: Readonly<Record<string, unknown>>
  open: boolean
  onClose: () => void
  /**
   * Comes from the parent, so that the section header and the dialog copy the same text.
   */
  copyButton: ReactNode
}

export function MetadataDialog({ metadata, open, onClose, copyButton }: MetadataDialogProps) {
  const { t } = useT('issues')
  // Outlives a closed dialog, because the parent keeps this component mounted.
  const [expanded, setExpanded] = useState(false)
  // Points to the scrollable region, which gets the focus when the dialog opens.
  const entries = useRef<HTMLDivElement>(null)
  const title = t(($) => $.detail.section_metadata)
  // Resets the size first, so that the dialog has its normal width the next time it opens.
  const close = () => {
    setExpanded(false)
    onClose()
  }
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => {
        // Only closing is handled here, as the parent opens the dialog by setting the open prop.
        if (!next) close()
      }}
    >
      <DialogContent
        showCloseButton={false}
        // The first button would open its tooltip, and Escape would only close that.
        initialFocus={entries}
        className={cn(
          'flex flex-col',
          expanded
            ? 'h-[calc(100dvh-2rem)] max-h-none w-[calc(100vw-2rem)] max-w-none sm:max-w-none'
            : 'w-full sm:max-w-3xl',
        )}
      >
        <DialogHeader>
          <div className="flex items-center gap-1">
            <DialogTitle className="mr-auto">{title}</DialogTitle>
            {copyButton}
            <IconButton
              label={expanded ? t(($) => $.detail.metadata_restore) : t(($) => $.detail.metadata_expand)}
              onClick={() => setExpanded(!expanded)}
            >
              {expanded ? <Minimize2 /> : <Maximize2 />}
            </IconButton>
            <IconButton label={t(($) => $.detail.metadata_close)} onClick={close}>
              <X />
            </IconButton>
          </div>
          <DialogDescription>{t(($) => $.detail.metadata_description)}</DialogDescription>
        </DialogHeader>
        <div
          ref={entries}
          role="region"
          aria-label={title}
          // Focusable, so that it can be scrolled by keyboard.
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          tabIndex={0}
          className="min-h-0 flex-1 overflow-auto rounded-md border border-border p-3"
        >
          <MetadataEntries metadata={metadata} wide />
        </div>
      </DialogContent>
    </Dialog>
  )
}
