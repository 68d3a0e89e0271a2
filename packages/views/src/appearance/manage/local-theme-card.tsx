/*
 * Draws the card for a theme from its record on the device: the preview is rendered from the
 * record itself, and the installed and appearance stores decide which badge, subtitle and buttons
 * go with it. Layout and buttons come from the shared card parts, and removal goes through
 * useRemoveTheme.
 */
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import { ThemePreview } from '../theme-preview.tsx'
import { RemoveButton, StateBadge, ThemeCard, UseButton } from './theme-card.tsx'
import { useRemoveTheme } from './use-remove-theme.ts'

/** A card for a theme that was imported or is in the themes folder. */
export function LocalThemeCard({ theme, name }: { theme: ThemeRecord; name: string }) {
  const { t } = useT('settings')
  const { id, author, version, description } = theme
  // The preview follows the mode that is applied now. This card has no mode switch of its own.
  const mode = useAppliedMode()
  const inUse = useAppearanceStore((state) => state.theme === id)
  // A theme from the folder has no remove button, because it is uninstalled when its files are deleted.
  const isInFolder = useInstalledThemesStore(({ folders }) => Object.hasOwn(folders, id))
  const remove = useRemoveTheme(id)
  // An imported theme without an author falls back to the plain installed text. For a theme from
  // the folder, the subtitle shows the folder text instead of this.
  const origin = author ? t(($) => $.appearance.store.by, { author }) : t(($) => $.appearance.theme.installed)
  return (
    <ThemeCard
      preview={<ThemePreview theme={theme} mode={mode} className="size-full" />}
      name={name}
      {...(version && { version })}
      {...(description && { description })}
      badge={<StateBadge inUse={inUse} installed />}
      subtitle={isInFolder ? t(($) => $.appearance.theme.folder) : origin}
      actions={
        <>
          {!isInFolder && <RemoveButton name={name} onRemove={remove} />}
          <UseButton id={id} inUse={inUse} />
        </>
      }
    />
  )
}
