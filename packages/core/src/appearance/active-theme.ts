import { create } from 'zustand'
import { findTheme, useInstalledThemesStore } from './installed/installed-themes-store.ts'
import type { AppearancePreferences } from './preferences/appearance-preferences.ts'
import { useAppearanceStore } from './preferences/appearance-store.ts'
import { BUILT_IN_THEMES, DEFAULT_THEME_ID, findBuiltInTheme } from './themes/built-in-themes.ts'
import type { ThemeRecord } from './themes/theme-record.ts'

interface ThemeSafeMode {
  active: boolean
  enter: () => void
  exit: () => void
}

/**
 * Safe mode: while it is active, this window uses the default theme. It helps if a custom theme has made the
 * application unusable.
 */
export const useThemeSafeMode = create<ThemeSafeMode>()((set) => ({
  active: false,
  enter: () => set({ active: true }),
  exit: () => set({ active: false }),
}))

const defaultTheme = findBuiltInTheme(DEFAULT_THEME_ID)!

/**
 * Returns the theme to apply: the selected one, or the default theme in safe mode or if the selected one isn't
 * installed.
 */
export const activeTheme = ({ theme }: Pick<AppearancePreferences, 'theme'>, isSafeMode: boolean): ThemeRecord =>
  (isSafeMode ? undefined : findTheme(theme)) ?? defaultTheme

export function useActiveTheme(): ThemeRecord {
  const theme = useAppearanceStore((state) => state.theme)
  const isSafeMode = useThemeSafeMode((state) => state.active)
  return useInstalledThemesStore(() => activeTheme({ theme }, isSafeMode))
}

/** All themes that can be chosen, and the chosen one. Safe mode does not change the choice. */
export function useColorThemes(): { themes: readonly ThemeRecord[]; selected: ThemeRecord } {
  const chosen = useAppearanceStore((state) => state.theme)
  const installed = useInstalledThemesStore((state) => state.themes)
  const themes = [...BUILT_IN_THEMES, ...installed]
  return { themes, selected: themes.find(({ id }) => id === chosen) ?? defaultTheme }
}
