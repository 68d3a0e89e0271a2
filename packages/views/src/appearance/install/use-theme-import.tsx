import { readThemePackage } from '@quorvel/core/appearance/themes/theme-package.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRef, type ChangeEvent, type ReactNode } from 'react'
import { useThemeInstallDialog } from './theme-install-dialog.tsx'

interface ThemeImport {
  chooseZip: () => void
  chooseFolder: () => void
  /** The file inputs and dialogs. The caller must render this element once. */
  element: ReactNode
}

/** Lets the user select a theme, and asks for confirmation before it is installed. */
export function useThemeImport(): ThemeImport {
  const { t } = useT('settings')
  const zip = useRef<HTMLInputElement>(null)
  const folder = useRef<HTMLInputElement>(null)
  const { offer, element } = useThemeInstallDialog()

  const read = async ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(currentTarget.files ?? [])]
    // Reset, because selecting the same file again would otherwise not fire a change event.
    currentTarget.value = ''
    if (files.length === 0) return
    // Reading fails if a file was deleted in the meantime or if the user may not read it.
    offer(await readThemePackage(files).catch((error: unknown) => ({ ok: false as const, errors: [messageOf(error)] })))
  }
  return {
    chooseZip: () => zip.current?.click(),
    chooseFolder: () => folder.current?.click(),
    element: (
      <>
        <input
          ref={zip}
          type="file"
          accept=".zip,application/zip"
          aria-label={t(($) => $.appearance.import.from_zip)}
          hidden
          onChange={(event) => void read(event)}
        />
        <input
          ref={folder}
          type="file"
          multiple
          webkitdirectory=""
          aria-label={t(($) => $.appearance.import.from_folder)}
          hidden
          onChange={(event) => void read(event)}
        />
        {element}
      </>
    ),
  }
}
