/*
 * Offers updates for installed themes that came from the theme store. The outer component decides
 * whether the row is needed, and the inner one compares the queried list with the installed
 * themes. Its single button checks for updates while none are known, and installs them all once
 * there are some.
 */
import {
  useInstalledThemesStore,
  type InstalledThemes,
} from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { storeThemesOptions, storeThemeState } from '@quorvel/core/appearance/store/theme-store.ts'
import type { StoreTheme } from '@quorvel/core/api/endpoints/theme-store.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { useStoreThemeInstall } from './use-store-theme-install.ts'

const updatesAmong = (listed: readonly StoreTheme[], installed: InstalledThemes) =>
  listed.filter((theme) => storeThemeState(theme, installed) === 'update')

/** A settings row that checks for updates of themes from the theme store, and installs them. */
export function StoreThemesRow() {
  const hasStore = useConfigStore((state) => state.themeStoreEnabled)
  // Counts the themes that are both installed and recorded in `fromStore`. With themes a, b and c
  // and records for a and d, the count is 1.
  const count = useInstalledThemesStore(
    ({ themes, fromStore }) => themes.filter(({ id }) => Object.hasOwn(fromStore, id)).length,
  )
  return hasStore && count > 0 ? <UpdatesRow count={count} /> : null
}

function UpdatesRow({ count }: { count: number }) {
  const { t } = useT('settings')
  // Until a list has arrived, `data` is empty, so there are no updates and the check button is
  // shown.
  const { data = [], isFetching, refetch } = useQuery(storeThemesOptions(false))
  const install = useStoreThemeInstall()
  const [isUpdating, setIsUpdating] = useState(false)
  // Computed again on each render, so a theme leaves the list as soon as its state is no longer
  // `'update'`.
  const updates = updatesAmong(data, useInstalledThemesStore())

  const check = async () => {
    // `refetch` resolves even if the request fails, so the failure is read from the result instead
    // of being caught.
    const { data: listed, isError } = await refetch()
    if (isError || !listed) toast.error(t(($) => $.appearance.store.error))
    else if (updatesAmong(listed, useInstalledThemesStore.getState()).length === 0)
      toast.success(t(($) => $.appearance.updates.up_to_date))
  }
  const updateAll = async () => {
    // Disables the button during the run, and keeps it in place even when `updates` becomes empty
    // before the last installation has finished.
    setIsUpdating(true)
    // Updates are installed one after another, so that their messages don't overlap.
    for (const theme of updates) await install(theme)
    setIsUpdating(false)
  }
  return (
    <SettingsRow
      anchor="theme-updates"
      label={t(($) => $.appearance.updates.title)}
      description={t(($) => $.appearance.updates.description, { count })}
    >
      {updates.length > 0 || isUpdating ? (
        <Button size="sm" disabled={isUpdating} onClick={() => void updateAll()}>
          {isUpdating
            ? t(($) => $.appearance.store.installing)
            : t(($) => $.appearance.updates.update_all, { count: updates.length })}
        </Button>
      ) : (
        <Button variant="outline" size="sm" disabled={isFetching} onClick={() => void check()}>
          {isFetching ? t(($) => $.appearance.updates.checking) : t(($) => $.appearance.updates.check)}
        </Button>
      )}
    </SettingsRow>
  )
}
