/*
 * Opens the theme dialog from a button, which is left out when there is neither a theme store nor
 * an installed theme to show.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogTrigger } from '@quorvel/ui/components/dialog.tsx'
import { useState } from 'react'
import { Themes } from './themes.tsx'

/** A button that opens a dialog with the installed themes and the theme store. */
export function ThemesButton() {
  const { t } = useT('settings')
  const [open, setOpen] = useState(false)
  const hasStore = useConfigStore((state) => state.themeStoreEnabled)
  const hasThemes = useInstalledThemesStore(({ themes }) => themes.length > 0)
  // Checking `open` keeps the dialog when the last installed theme is removed from inside it and
  // there is no store. Without it, the removal would make the dialog vanish at once. The button
  // then goes away when the dialog is closed.
  if (!hasStore && !hasThemes && !open) return null
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogTrigger render={<Button variant="outline" size="sm" />}>
        {t(($) => $.appearance.store.manage)}
      </DialogTrigger>
      <DialogContent className="flex h-176 max-h-[calc(100dvh-2rem)] flex-col gap-0 overflow-hidden p-0 sm:max-w-4xl">
        <Themes />
      </DialogContent>
    </Dialog>
  )
}
