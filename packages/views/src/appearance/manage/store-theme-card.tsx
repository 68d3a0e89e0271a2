/*
 * Draws the card for a theme that the store offers and picks its buttons by the state that
 * storeThemeState derives from the offer and the installed themes. Installing and updating share
 * one handler, whose busy flag disables the install, update and remove buttons while it runs. The
 * mode of the preview belongs to the card, so switching it leaves the app's own appearance alone.
 */
import type { StoreTheme } from '@quorvel/core/api/endpoints/theme-store.ts'
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { storeThemeState } from '@quorvel/core/appearance/store/theme-store.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Code } from 'lucide-react'
import { useState } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { useStoreThemeInstall } from '../use-store-theme-install.ts'
import { RemoveButton, StateBadge, ThemeCard, UseButton } from './theme-card.tsx'
import { ThemeScreenshot } from './theme-screenshot.tsx'
import { useRemoveTheme } from './use-remove-theme.ts'

/**
 * The parts of the path are encoded one by one so that the slashes stay separators: `ada/my theme`
 * becomes `ada/my%20theme`, while encoding it whole would turn the slash into `%2F`.
 */
const sourceUrl = (repo: string) =>
  `${import.meta.env['VITE_THEME_SOURCES'] || 'https://quorvel.example/source'}/${repo.split('/').map(encodeURIComponent).join('/')}`

/** A card for a theme in the theme store, whether it is installed or not. */
export function StoreThemeCard({ theme }: { theme: StoreTheme }) {
  const { t } = useT('settings')
  const locale = useLocale()
  const { id, name, author, version, description, downloads, repo, modes, screenshots } = theme
  const state = useInstalledThemesStore((installed) => storeThemeState(theme, installed))
  const isOnDevice = state === 'installed' || state === 'update'
  // The preference holds only an ID, which a different theme can share. Without the check of
  // isOnDevice, a card in the state 'taken' would say that it is in use while that other theme is
  // the active one.
  const inUse = useAppearanceStore((preferences) => preferences.theme === id) && isOnDevice
  const [isBusy, setIsBusy] = useState(false)
  const install = useStoreThemeInstall()
  const remove = useRemoveTheme(id)

  const applied = useAppliedMode()
  // Only modes that have a screenshot can be picked, and the declared modes step in when there are
  // no screenshots. With a dark screenshot alone, the list has one item and the switch is hidden.
  const offered = screenshots.length > 0 ? screenshots : modes
  // The start mode is chosen once, on mount: with 'light' applied and only 'dark' offered, the
  // card opens in dark. If nothing is offered, the applied mode is used.
  const [mode, setMode] = useState(() => (offered.includes(applied) ? applied : (offered[0] ?? applied)))

  const run = async () => {
    setIsBusy(true)
    await install(theme)
    setIsBusy(false)
  }
  // Compact notation keeps the subtitle short, so 1200 reads 1.2K in English. The full number
  // still goes to the translation as `count`.
  const number = new Intl.NumberFormat(locale, { notation: 'compact' }).format(downloads)
  const subtitle = [
    t(($) => $.appearance.store.by, { author }),
    t(($) => $.appearance.store.downloads, { count: downloads, number }),
  ]
  const sourceLabel = t(($) => $.appearance.store.source, { repo })
  return (
    <ThemeCard
      preview={
        <>
          <ThemeScreenshot theme={theme} mode={mode} />
          {offered.length > 1 && (
            <Segmented
              label={name}
              options={offered.map((value) => ({ value, label: t(($) => $.appearance.mode[value]) }))}
              value={mode}
              onChange={setMode}
              className="absolute right-2 bottom-2 shadow-(--surface-shadow)"
            />
          )}
        </>
      }
      name={name}
      version={version}
      badge={<StateBadge inUse={inUse} installed={isOnDevice} />}
      trailing={
        <Button
          variant="ghost"
          size="icon-xs"
          title={repo}
          aria-label={sourceLabel}
          onClick={() => openExternal(sourceUrl(repo))}
        >
          <Code size={14} />
        </Button>
      }
      subtitle={subtitle.join(' · ')}
      description={description}
      actions={
        <>
          {isOnDevice && <RemoveButton name={name} disabled={isBusy} onRemove={remove} />}
          {state === 'update' && (
            <Button size="xs" disabled={isBusy} onClick={() => void run()}>
              {isBusy ? t(($) => $.appearance.store.installing) : t(($) => $.appearance.store.update, { version })}
            </Button>
          )}
          {state === 'available' && (
            <Button size="xs" disabled={isBusy} onClick={() => void run()}>
              {isBusy ? t(($) => $.appearance.store.installing) : t(($) => $.appearance.store.install)}
            </Button>
          )}
          {isOnDevice && <UseButton id={id} inUse={inUse} />}
          {state === 'taken' && (
            <span className="text-caption text-muted-foreground">{t(($) => $.appearance.store.taken)}</span>
          )}
        </>
      }
    />
  )
}
