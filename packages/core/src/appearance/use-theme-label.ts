import { useCallback } from 'react'
import { useT } from '../lib/use-t.ts'
import { DEFAULT_THEME_ID } from './themes/built-in-themes.ts'
import type { ThemeRecord } from './themes/theme-record.ts'

/** The displayed name of a theme. Only the default theme's name is translated. */
export function useThemeLabel(): (theme: Pick<ThemeRecord, 'id' | 'name'>) => string {
  const { t } = useT('settings')
  return useCallback(({ id, name }) => (id === DEFAULT_THEME_ID ? t(($) => $.appearance.theme.default) : name), [t])
}
