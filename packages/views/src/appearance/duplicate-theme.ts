/*
 * Copies a theme under a new id and delivers the copy in one of two ways. Without a themes folder,
 * the files are zipped and downloaded, and the installed and active themes stay as they are. With
 * a folder, the files are written there first. The same files are then read back into a theme and
 * installed, and the copy becomes the active theme with the options chosen for the original.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { BUILT_IN_THEMES } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import { exportTheme, themeCopyTarget } from '@quorvel/core/appearance/themes/copy-theme.ts'
import { themeFromFiles } from '@quorvel/core/appearance/themes/theme-package.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { ownValue } from '@quorvel/core/lib/own-value.ts'
import { writeZip } from '@quorvel/core/lib/zip/write-zip.ts'
import { downloadBlob } from '@quorvel/ui/lib/download-blob.ts'
import { themeFolderAPI } from '../platform/theme-folder.ts'

const MOST_ATTEMPTS = 10

export type DuplicateResult =
  | { ok: true; name: string }
  | { ok: true; file: string }
  | { ok: false; reason: 'storage_full' }
  | { ok: false; reason: 'error'; error: string }

/** Creates an editable copy of a theme. It is saved to the themes folder, or downloaded if there is no such folder. */
export async function duplicateTheme(theme: ThemeRecord, guideUrl: string): Promise<DuplicateResult> {
  const { themes, install } = useInstalledThemesStore.getState()
  const taken = [...BUILT_IN_THEMES, ...themes].map(({ id }) => id)
  const folder = themeFolderAPI()
  if (!folder) {
    const target = themeCopyTarget(theme, taken)
    const file = `${target.id}.zip`
    const archive = writeZip(exportTheme(theme, target, guideUrl))
    downloadBlob(new Blob([archive], { type: 'application/zip' }), file)
    return { ok: true, file }
  }

  // A folder can exist without its theme being in `taken`, so only the write shows that an id is
  // in use. The refused id is then added to `taken` for the next attempt. Other failures end the
  // loop at once.
  for (let attempt = 0; attempt < MOST_ATTEMPTS; attempt++) {
    const target = themeCopyTarget(theme, taken)
    const files = exportTheme(theme, target, guideUrl)
    const written = await folder.writeThemeFolder(target.id, files)
    if (written.ok) {
      const copy = themeFromFiles(files)
      try {
        if (copy.ok) install(copy.theme)
      } catch {
        // Returns before `set`, so the active theme stays the same.
        return { ok: false, reason: 'storage_full' }
      }
      const { themeOptions, set } = useAppearanceStore.getState()
      // Options are stored by theme id, so the copy needs an entry of its own. If none were chosen
      // for the original, `themeOptions` isn't touched.
      const chosen = ownValue(themeOptions, theme.id)
      set({ theme: target.id, ...(chosen && { themeOptions: { ...themeOptions, [target.id]: chosen } }) })
      void folder.openThemeFolder(target.id)
      return { ok: true, name: target.name }
    }
    if (written.reason !== 'exists') return { ok: false, reason: 'error', error: written.error ?? written.reason }
    taken.push(target.id)
  }
  return { ok: false, reason: 'error', error: 'exists' }
}
