import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useEffect, useState } from 'react'
import { useSearchStore } from './search-store.ts'
import { IssueShortcuts } from './shell/issue-shortcuts.ts'
import type { HostDialog } from './shell/palette-types.ts'

const PaletteDialog = lazyComponent(() => import('./shell/palette-dialog.tsx'))
const PaletteHostDialogs = lazyComponent(() => import('./shell/host-dialogs.tsx'))

/** The command palette of the window, with the dialogs of its commands and the keys of its issue commands. */
export function SearchCommand() {
  const open = useSearchStore((state) => state.open)
  const [wasOpened, setWasOpened] = useState(open)
  if (open && !wasOpened) setWasOpened(true)
  const [hostDialog, setHostDialog] = useState<HostDialog | null>(null)
  // A window that has lost its workspace must not open the palette over the next one.
  useEffect(() => () => useSearchStore.getState().setOpen(false), [])
  return (
    <>
      {wasOpened && <PaletteDialog openHostDialog={setHostDialog} />}
      {wasOpened && <PaletteHostDialogs dialog={hostDialog} onClose={() => setHostDialog(null)} />}
      <IssueShortcuts />
    </>
  )
}
