import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useEffect, useState } from 'react'
import { useSearchStore } from './search-store.ts'
import { IssueShortcuts } from './shell/issue-shortcuts.ts'
import type { HostDialog } from './shell/palette-types.ts'

const PaletteDialog = lazyDialog(() => import('./shell/palette-dialog.tsx'))
const PaletteHostDialogs = lazyComponent(() => import('./shell/host-dialogs.tsx'))

/** The command palette, the dialogs that its commands open, and the keyboard shortcuts for issues. Render it once per window. */
export function SearchCommand() {
  const open = useSearchStore((state) => state.open)
  const [wasOpened, setWasOpened] = useState(open)
  if (open && !wasOpened) setWasOpened(true)
  const [hostDialog, setHostDialog] = useState<HostDialog | null>(null)
  // Closes the palette when the workspace is left, so that it isn't open in the next one.
  useEffect(() => () => useSearchStore.getState().setOpen(false), [])
  return (
    <>
      {wasOpened && <PaletteDialog open={open} openHostDialog={setHostDialog} />}
      {wasOpened && <PaletteHostDialogs dialog={hostDialog} onClose={() => setHostDialog(null)} />}
      <IssueShortcuts />
    </>
  )
}
