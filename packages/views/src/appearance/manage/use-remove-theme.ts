/*
 * Removes a theme through the installed themes store and keeps what is needed to put it back. The
 * record and its store version are read before uninstalling, so that the undo action still has
 * both afterwards.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { ownValue } from '@quorvel/core/lib/own-value.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'

/**
 * Returns a function that removes an installed theme and shows a toast with an undo button. An imported theme may exist
 * nowhere else.
 */
export function useRemoveTheme(id: string): () => void {
  const { t } = useT('settings')
  return () => {
    const { themes, fromStore, uninstall, install, installFromStore } = useInstalledThemesStore.getState()
    const theme = themes.find((installed) => installed.id === id)
    if (!theme) return
    const release = ownValue(fromStore, id)
    // Runs a change and turns a thrown error into a toast. The result true means that it failed,
    // which stops the removal before it reports success.
    const isRefused = (act: () => void) => {
      try {
        act()
        return false
      } catch {
        toast.error(t(($) => $.appearance.import.storage_full))
        return true
      }
    }
    if (isRefused(() => uninstall(id))) return
    // A theme from the store is restored with its version, so that it isn't taken for an imported
    // one.
    const restore = () => (release === undefined ? install(theme) : installFromStore(theme, release))
    toast.success(
      t(($) => $.appearance.store.removed, { name: theme.name }),
      { action: { label: t(($) => $.appearance.store.undo), onClick: () => void isRefused(restore) } },
    )
  }
}
