/*
 * Supplies query options for the store's theme list and screenshots, works out how a listed theme
 * relates to the installed ones, and turns a downloaded release into a read result. The id and
 * version of a listing tie these together: they key the screenshot cache, decide the state and are
 * checked against the downloaded package. Nothing here installs a theme.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { StoreTheme, ThemeMode } from '../../api/endpoints/theme-store.ts'
import { withoutEvents } from '../../cache/without-events.ts'
import { ownValue } from '../../lib/own-value.ts'
import type { InstalledThemes } from '../installed/installed-themes-store.ts'
import { findBuiltInTheme } from '../themes/built-in-themes.ts'
import { THEME_PACKAGE_MAX_BYTES, themeTooLarge } from '../themes/parse-theme.ts'
import { themeFromArchive } from '../themes/theme-package.ts'
import type { ThemeReadResult } from '../themes/theme-record.ts'

const SCREENSHOT_KEPT_MS = 30 * 60_000

export const themeStoreKeys = {
  all: ['theme-store'] as const,
  themes: () => [...themeStoreKeys.all, 'themes'] as const,
  screenshot: (id: string, version: string, mode: ThemeMode, revision?: string | number) =>
    [...themeStoreKeys.all, 'screenshot', id, version, mode, revision ?? null] as const,
}

/** The themes that the server offers. With `enabled: false`, only an explicit `refetch` requests them. */
export const storeThemesOptions = (enabled: boolean) =>
  queryOptions({
    queryKey: themeStoreKeys.themes(),
    queryFn: () => api.listStoreThemes(),
    enabled,
    ...withoutEvents,
  })

/**
 * The revision goes into both the key and the request. Because `staleTime` is infinite, a cached
 * picture never goes stale by age, so a changed revision is what leads to a new cache entry; a
 * missing one is keyed as null.
 */
export function storeThemeScreenshotOptions(theme: StoreTheme, mode: ThemeMode) {
  const revision = theme.screenshot_revisions?.[mode]
  return queryOptions({
    queryKey: themeStoreKeys.screenshot(theme.id, theme.version, mode, revision),
    queryFn: ({ signal }) => api.getStoreThemeScreenshot(theme.id, mode, revision, signal),
    enabled: theme.screenshots.includes(mode),
    staleTime: Infinity,
    gcTime: SCREENSHOT_KEPT_MS,
  })
}

/** "taken": the id belongs to a theme that did not come from the store. */
export type StoreThemeState = 'taken' | 'installed' | 'update' | 'available'

/**
 * The order of the tests matters, because a built-in id counts as taken before the installed
 * themes are looked at. Versions are compared for equality only: listing 1.2.0 against installed
 * 1.1.0 gives 'update', and so does listing 1.1.0 against installed 1.2.0.
 */
export function storeThemeState(
  { id, version }: Pick<StoreTheme, 'id' | 'version'>,
  { themes, fromStore }: Pick<InstalledThemes, 'themes' | 'fromStore'>,
): StoreThemeState {
  if (findBuiltInTheme(id)) return 'taken'
  if (!themes.some((theme) => theme.id === id)) return 'available'
  const installed = ownValue(fromStore, id)
  if (installed === undefined) return 'taken'
  return installed === version ? 'installed' : 'update'
}

/** Downloads a release and checks that its id and version match the listing. Throws if the download fails. */
export async function readStoreTheme({ id, version }: Pick<StoreTheme, 'id' | 'version'>): Promise<ThemeReadResult> {
  const refused = (error: string): ThemeReadResult => ({ ok: false, errors: [error] })
  const bytes = await api.getStoreThemePackage(id)
  // Checked before unpacking, so an oversized archive is never read. Exactly the maximum still
  // passes.
  if (bytes.length > THEME_PACKAGE_MAX_BYTES) return refused(themeTooLarge)
  const release = await themeFromArchive(bytes)
  if (!release.ok) return release
  const { theme } = release
  if (theme.id !== id) return refused(`The release is the theme "${theme.id}", not "${id}"`)
  // A release without a version is refused too, since undefined never equals the listed one.
  if (theme.version !== version) return refused(`The release is version ${theme.version ?? '(none)'}, not ${version}`)
  return release
}
