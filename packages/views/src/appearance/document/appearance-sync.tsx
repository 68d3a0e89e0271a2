/*
 * Connects the appearance store and the active theme to the document, and starts the hooks for the
 * backdrop, the themes folder and the safe mode key.
 */
import { useActiveTheme } from '@quorvel/core/appearance/active-theme.ts'
import { selectAppearance, useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useLayoutEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { applyAppearance, removeAppearanceSheets } from './apply-appearance.ts'
import { useBackdrop } from './backdrop.ts'
import { useSafeModeKey } from './use-safe-mode-key.ts'
import { useStateClasses } from './use-state-classes.ts'
import { useThemeFolderSync } from './use-theme-folder-sync.ts'

/** Applies the selected theme, fonts, sizes and density to the document. Render it once in every window. */
export function AppearanceSync() {
  const preferences = useAppearanceStore(useShallow(selectAppearance))
  const theme = useActiveTheme()
  useStateClasses()
  const syncBackdrop = useBackdrop()
  // The style sheets are removed only on unmounting. The other effect's cleanup leaves them in
  // place, so that a changed preference doesn't force the browser to parse the theme again.
  useLayoutEffect(() => removeAppearanceSheets, [])
  useLayoutEffect(() => {
    const undo = applyAppearance(theme, preferences)
    // Must follow applyAppearance, because it reads --backdrop from the styles just written.
    syncBackdrop()
    return undo
  }, [theme, preferences, syncBackdrop])
  useThemeFolderSync()
  useSafeModeKey()
  return null
}
