/*
 * Fills the theme dialog with a search field, a grid of cards and the messages about the store. On
 * each render the installed themes and the store's list are merged, sorted and then filtered, and
 * the kind of an entry picks its card. Sorting comes before filtering so that hidden entries get a
 * position too. While the store is loading, or if it fails on the first load, its list counts as
 * empty and the installed themes are still shown.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { storeThemesOptions } from '@quorvel/core/appearance/store/theme-store.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Alert, AlertAction, AlertDescription } from '@quorvel/ui/components/alert.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { LocalThemeCard } from './local-theme-card.tsx'
import { StoreThemeCard } from './store-theme-card.tsx'
import { filterThemeEntries, listThemeEntries, sortThemeEntries } from './theme-entries.ts'

/**
 * The number of placeholders while the store loads. It fills one row of the widest grid, which has
 * three columns.
 */
const EXPECTED_CARDS = 3

/** Lists the installed themes and, if the server has a theme store, the themes in it. */
export function Themes() {
  const { t } = useT('settings')
  const hasStore = useConfigStore((state) => state.themeStoreEnabled)
  // Without a store no list is requested. `data` is undefined until a list arrives, so the default
  // lets the merge below run from the first render.
  const { data = [], isPending, isError, refetch } = useQuery(storeThemesOptions(hasStore))
  const installed = useInstalledThemesStore()
  const labelOf = useThemeLabel()
  const [search, setSearch] = useState('')
  const [installedOnly, setInstalledOnly] = useState(false)
  // The map is kept in state so that it survives renders, and sortThemeEntries adds to it in
  // place. Keys aren't deleted, so a theme that is removed and then restored gets its old place
  // back. A new mount starts with an empty map.
  const [positions] = useState(() => new Map<string, number>())

  // With only installed themes shown, the store's placeholders and its error would say nothing
  // about the visible list, so both are held back.
  const showsStore = hasStore && !installedOnly
  // A disabled query stays pending in TanStack Query, so `isPending` alone could leave the
  // placeholders up for good when there is no store. While this is true, an empty result shows
  // placeholders instead of the text that nothing was found.
  const isLoading = showsStore && isPending
  // Until the store's list arrives, a theme installed from the store is listed as a local one and
  // gets the local card. Its key is the theme's ID in both cases, so its recorded position stays
  // valid when the entry changes to the store kind.
  const entries = sortThemeEntries(listThemeEntries(installed, hasStore ? data : [], labelOf), positions)
  // The filter keeps the order, and the count above the grid is that of the filtered list.
  const shown = filterThemeEntries(entries, search, installedOnly)
  return (
    <>
      <DialogHeader className="flex-none border-b border-border px-5 pt-5 pb-4">
        <DialogTitle className="flex items-center gap-2">
          {t(($) => $.appearance.store.title)}
          <Badge variant="secondary">{t(($) => $.appearance.import.beta)}</Badge>
        </DialogTitle>
        <DialogDescription>
          {hasStore ? t(($) => $.appearance.store.description) : t(($) => $.appearance.store.description_local)}
        </DialogDescription>
        <div className="mt-2 flex flex-wrap items-center gap-x-5 gap-y-2">
          <Input
            type="search"
            aria-label={t(($) => $.appearance.store.search)}
            placeholder={t(($) => $.appearance.store.search)}
            value={search}
            onValueChange={setSearch}
            className="min-w-48 flex-1"
          />
          {hasStore && (
            <label className="flex items-center gap-2 text-label font-normal">
              <Switch size="sm" checked={installedOnly} onCheckedChange={setInstalledOnly} />
              {t(($) => $.appearance.store.installed_only)}
            </label>
          )}
        </div>
      </DialogHeader>
      <div className="min-h-0 flex-1 overflow-y-auto px-5 py-4">
        {shown.length === 0 && !isLoading ? (
          <p className="py-12 text-center text-muted-foreground">
            {search.trim()
              ? t(($) => $.appearance.store.no_results, { query: search.trim() })
              : t(($) => $.appearance.store.none_installed)}
          </p>
        ) : (
          <>
            <p role="status" className="text-caption text-muted-foreground">
              {t(($) => $.appearance.store.showing, { count: shown.length })}
            </p>
            <ul className="mt-3 grid gap-4 sm:grid-cols-2 lg:grid-cols-3">
              {shown.map((entry) => (
                <li key={entry.key} className="min-w-0">
                  {entry.kind === 'local' ? (
                    <LocalThemeCard theme={entry.theme} name={entry.name} />
                  ) : (
                    <StoreThemeCard theme={entry.theme} />
                  )}
                </li>
              ))}
              {isLoading &&
                Array.from({ length: EXPECTED_CARDS }, (_, index) => (
                  <li key={`loading ${index}`}>
                    <Skeleton
                      className="h-72 rounded-card"
                      {...(index === 0
                        ? { role: 'status', 'aria-label': t(($) => $.appearance.store.loading) }
                        : { 'aria-hidden': true })}
                    />
                  </li>
                ))}
            </ul>
          </>
        )}
        {showsStore && isError && (
          <Alert className="mt-4">
            <AlertDescription>{t(($) => $.appearance.store.error)}</AlertDescription>
            <AlertAction>
              <Button variant="outline" size="sm" onClick={() => void refetch()}>
                {t(($) => $.appearance.store.retry)}
              </Button>
            </AlertAction>
          </Alert>
        )}
      </div>
      {hasStore && (
        <footer className="flex-none border-t border-border bg-surface-sunken px-5 py-3 text-caption text-pretty text-muted-foreground">
          {t(($) => $.appearance.store.warning)}
        </footer>
      )}
    </>
  )
}
