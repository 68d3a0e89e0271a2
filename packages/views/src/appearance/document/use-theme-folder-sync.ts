import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useThemeFolderStatus } from '@quorvel/core/appearance/installed/theme-folder-status.ts'
import { themeFromFolderFiles } from '@quorvel/core/appearance/themes/theme-package.ts'
import type { ThemeReadResult } from '@quorvel/core/appearance/themes/theme-record.ts'
import type { ThemeFolderSnapshot } from '@quorvel/core/desktop/bridge.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect } from 'react'
import { toast } from 'sonner'
import { themeFolderAPI } from '../../platform/theme-folder.ts'

const readEntry = async (entry: ThemeFolderSnapshot['entries'][number]): Promise<ThemeReadResult> =>
  'files' in entry ? themeFromFolderFiles(entry.files) : { ok: false, errors: [entry.error ?? ''] }

/**
 * Installs the themes from the themes folder, and updates them whenever a file in it changes. Theme authors see their
 * changes immediately.
 */
export function useThemeFolderSync(): void {
  const textOf = useLatest(useT('settings').t)
  useEffect(() => {
    const api = themeFolderAPI()
    if (!api) return undefined
    const reportFullStorage = () =>
      toast.error(
        textOf.current(($) => $.appearance.import.storage_full),
        { id: 'theme-folder-storage' },
      )
    let isStopped = false
    let isReading = false
    let isOutdated = false

    const readOnce = async () => {
      const { path, entries } = await api.readThemeFolder()
      const results = await Promise.all(
        entries.map(async (entry) => ({ folder: entry.folder, result: await readEntry(entry) })),
      )
      if (isStopped) return
      // Before the themes, which can't be saved if the storage is full.
      useThemeFolderStatus.setState({
        path,
        problems: results.flatMap(({ folder, result }) => (result.ok ? [] : [{ folder, errors: result.errors }])),
      })
      try {
        useInstalledThemesStore.getState().syncFolder(results)
      } catch {
        reportFullStorage()
      }
    }
    // Reads the folder. Only one read runs at a time: if the folder changes during it, it is read once more afterwards.
    const read = async () => {
      if (isReading) {
        isOutdated = true
        return
      }
      isReading = true
      // If the folder can't be read, the installed themes stay unchanged until its next change.
      await readOnce().catch(() => {})
      isReading = false
      if (!isOutdated || isStopped) return
      isOutdated = false
      void read()
    }
    void read()
    const unsubscribe = api.onThemeFolderChange(() => void read())
    return () => {
      isStopped = true
      unsubscribe()
    }
  }, [textOf])
}
