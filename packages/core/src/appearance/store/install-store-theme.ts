import type { QueryClient } from '@tanstack/react-query'
import type { StoreTheme } from '../../api/endpoints/theme-store.ts'
import { useInstalledThemesStore } from '../installed/installed-themes-store.ts'
import { useAppearanceStore } from '../preferences/appearance-store.ts'
import { readStoreTheme, storeThemeState, themeStoreKeys } from './theme-store.ts'

export type StoreThemeInstall =
  | { ok: true; isUpdate: boolean }
  | { ok: false; reason: 'refused'; errors: string[] }
  | { ok: false; reason: 'storage_full' }

/** Installs or updates a theme from the store. A new theme is also selected. Throws if the download fails. */
export async function installStoreTheme(cache: QueryClient, listed: StoreTheme): Promise<StoreThemeInstall> {
  const isUpdate = storeThemeState(listed, useInstalledThemesStore.getState()) === 'update'
  const release = await readStoreTheme(listed)
  // Refetches the listing, because it shows the number of downloads.
  void cache.invalidateQueries({ queryKey: themeStoreKeys.themes() })
  if (!release.ok) return { ok: false, reason: 'refused', errors: release.errors }
  try {
    useInstalledThemesStore.getState().installFromStore(release.theme, listed.version)
  } catch {
    return { ok: false, reason: 'storage_full' }
  }
  if (!isUpdate) useAppearanceStore.getState().set({ theme: listed.id })
  return { ok: true, isUpdate }
}
