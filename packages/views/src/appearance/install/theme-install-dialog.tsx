/*
 * Asks the user before a theme is installed, and shows the errors if it can't be. A caller passes
 * what it has read to `offer`, which fills one of two states: the theme that awaits confirmation,
 * or the list of errors. Each state opens its own dialog while it is set, and closing the dialog
 * clears it. Confirming installs the theme and then makes it the active one.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import type { ThemeReadResult, ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { useState, type ReactNode } from 'react'
import { ThemeProblems } from './theme-problems.tsx'

interface ThemeInstallDialog {
  /**
   * Asks whether to install a theme that was read from files. If the files are invalid, it lists the errors instead.
   */
  offer: (result: ThemeReadResult) => void
  /** The two dialogs. The caller must render this element once. */
  element: ReactNode
}

export function useThemeInstallDialog(): ThemeInstallDialog {
  const { t } = useT('settings')
  // `undefined` means that the dialog is closed. There is no separate flag, so an open dialog has
  // its content.
  const [pending, setPending] = useState<ThemeRecord>()
  const [errors, setErrors] = useState<readonly string[]>()
  const install = useInstalledThemesStore((state) => state.install)

  const confirm = () => {
    if (!pending) return
    try {
      // The order matters: if `install` throws, `set` is skipped, and the active theme never
      // points to one that wasn't stored.
      install(pending)
      useAppearanceStore.getState().set({ theme: pending.id })
    } catch {
      // If the storage is full, nothing was installed.
      setErrors([t(($) => $.appearance.import.storage_full)])
    }
    // Runs after a failure too. The confirmation then closes while the error dialog opens with the
    // storage message.
    setPending(undefined)
  }
  return {
    // Only stores the result. The installation waits for `confirm`.
    offer: (result) => (result.ok ? setPending(result.theme) : setErrors(result.errors)),
    element: (
      <>
        <AlertDialog open={pending !== undefined} onOpenChange={(open) => !open && setPending(undefined)}>
          {pending && <ConfirmInstall theme={pending} onConfirm={confirm} />}
        </AlertDialog>
        <AlertDialog open={errors !== undefined} onOpenChange={(open) => !open && setErrors(undefined)}>
          {errors && (
            <AlertDialogContent className="data-[size=default]:sm:max-w-lg">
              <AlertDialogHeader>
                <AlertDialogTitle>{t(($) => $.appearance.import.error_title)}</AlertDialogTitle>
                <AlertDialogDescription>{t(($) => $.appearance.import.error_description)}</AlertDialogDescription>
              </AlertDialogHeader>
              <ThemeProblems errors={errors} />
              <AlertDialogFooter>
                <AlertDialogCancel>{t(($) => $.appearance.import.close)}</AlertDialogCancel>
              </AlertDialogFooter>
            </AlertDialogContent>
          )}
        </AlertDialog>
      </>
    ),
  }
}

/**
 * Content of the confirmation. It is only rendered while a theme is pending, so `theme` is always
 * set.
 */
function ConfirmInstall({ theme, onConfirm }: { theme: ThemeRecord; onConfirm: () => void }) {
  const { t } = useT('settings')
  const { name, author, version, assets = {}, options = [] } = theme
  // An installed theme with the same id counts as the one being replaced. It is only used to show
  // its version.
  const replaced = useInstalledThemesStore(({ themes }) => themes.find(({ id }) => id === theme.id))
  const assetCount = Object.keys(assets).length
  // Headings are entries of the same list but offer no choice. A heading followed by two other
  // entries gives a count of 2.
  const optionCount = options.filter(({ type }) => type !== 'heading').length
  // A count of 0 leaves `false` in the list, which the filter removes. A theme with three assets
  // and no options is thus described by two parts: `theme.css` and the number of assets.
  const contents = [
    'theme.css',
    assetCount > 0 && t(($) => $.appearance.import.has_assets, { count: assetCount }),
    optionCount > 0 && t(($) => $.appearance.import.has_options, { count: optionCount }),
  ].filter(Boolean)
  // Pairs of term and value. A missing author or version leaves the value empty, and the row is
  // then dropped when the list is rendered. Both versions are shown only if the new and the
  // installed theme each have one. If the installed theme has none, or there is no such theme, the
  // new version stands alone.
  const details = [
    [t(($) => $.appearance.import.author), author],
    [
      t(($) => $.appearance.import.version),
      version && replaced?.version
        ? t(($) => $.appearance.import.replaces, { from: replaced.version, to: version })
        : version,
    ],
    [t(($) => $.appearance.import.includes), contents.join(' · ')],
  ] as const
  return (
    <AlertDialogContent className="data-[size=default]:sm:max-w-md">
      <AlertDialogHeader>
        <div className="flex min-w-0 items-center gap-2">
          <AlertDialogTitle className="truncate">
            {t(($) => $.appearance.import.confirm_title, { name })}
          </AlertDialogTitle>
          <Badge variant="secondary">{t(($) => $.appearance.import.beta)}</Badge>
        </div>
        <AlertDialogDescription>{t(($) => $.appearance.import.warning)}</AlertDialogDescription>
      </AlertDialogHeader>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5 text-body">
        {details
          .filter(([, value]) => value)
          .map(([term, value]) => (
            <div key={term} className="contents">
              <dt className="text-muted-foreground">{term}</dt>
              <dd className="truncate">{value}</dd>
            </div>
          ))}
      </dl>
      <p className="text-caption text-pretty text-muted-foreground">{t(($) => $.appearance.import.beta_note)}</p>
      <AlertDialogFooter>
        <AlertDialogCancel>{t(($) => $.appearance.import.cancel)}</AlertDialogCancel>
        <AlertDialogAction onClick={onConfirm}>{t(($) => $.appearance.import.confirm)}</AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  )
}
