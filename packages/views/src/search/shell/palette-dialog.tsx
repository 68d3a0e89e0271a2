import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useRef, useState } from 'react'
import { clearPendingPalettePage, usePendingPalettePage, useSearchStore } from '../search-store.ts'
import { PaletteBody } from './palette-body.tsx'
import type { HostDialog } from './palette-types.ts'

interface PaletteDialogProps {
  open: boolean
  openHostDialog: (dialog: HostDialog) => void
}

/** The palette's dialog. Loaded on first use. */
export default function PaletteDialog({ open, openHostDialog }: PaletteDialogProps) {
  const { t } = useT('search')
  const slug = useWorkspaceSlug()
  const setOpen = useSearchStore((state) => state.setOpen)
  const launchPage = usePendingPalettePage()
  const opening = useOpeningNumber(open)
  /** Whether another page has been opened. Shortcuts must act on that, so the previously focused element doesn't get the focus back. */
  const hasLeftPage = useRef(false)
  const close = (leavesPage = false) => {
    hasLeftPage.current = leavesPage
    setOpen(false)
  }
  return (
    <Dialog
      open={open}
      isChanged={false}
      onOpenChange={(next, details) => {
        // `PaletteBody` handles Escape, because it has to ignore the key while an input method is composing text.
        if (details.reason === 'escape-key') details.cancel()
        else if (!next) close()
      }}
    >
      <DialogContent
        showCloseButton={false}
        finalFocus={() => (hasLeftPage.current ? document.body : true)}
        className="top-[20%] flex translate-y-0 flex-col gap-0 overflow-hidden p-0 sm:max-w-[640px]"
      >
        <DialogTitle className="sr-only">{t(($) => $.title)}</DialogTitle>
        <DialogDescription className="sr-only">{t(($) => $.description)}</DialogDescription>
        <PaletteBody
          key={`${slug}:${opening}`}
          active={open}
          launchPage={launchPage}
          onLaunched={clearPendingPalettePage}
          close={close}
          openHostDialog={openHostDialog}
        />
      </DialogContent>
    </Dialog>
  )
}

/**
 * Returns a number that increases each time the palette opens. Used as a key, it resets the content even if the closing animation hasn't
 * ended.
 */
function useOpeningNumber(open: boolean): number {
  const [last, setLast] = useState({ open, opening: 0 })
  if (last.open !== open) setLast({ open, opening: last.opening + Number(open) })
  return last.opening
}
