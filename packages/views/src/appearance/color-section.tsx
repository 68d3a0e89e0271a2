/*
 * Shows the choice of colour mode, the rows for themes, and two warnings that appear only when
 * needed. The mode comes from the colour mode hook and the active theme from its own hook, while
 * each warning subscribes to its own store. A change in the themes folder or in safe mode
 * therefore renders only the notice concerned, not the whole section.
 */
import { useActiveTheme, useThemeSafeMode } from '@quorvel/core/appearance/active-theme.ts'
import { useThemeFolderStatus } from '@quorvel/core/appearance/installed/theme-folder-status.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useColourMode } from '@quorvel/ui/colour-mode.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Monitor, Moon, Sun, TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'
import { ThemeProblems } from './install/theme-problems.tsx'
import { OwnThemeRow } from './own-theme-row.tsx'
import { StoreThemesRow } from './store-themes-row.tsx'
import { ThemeRow } from './theme-row.tsx'

/**
 * Each id is both the value passed to setMode and the key of the translated name, so the two must
 * stay the same. The order here is the order of the buttons.
 */
const modes = [
  ['light', Sun],
  ['dark', Moon],
  ['system', Monitor],
] as const

/** The settings for the colour mode and theme, with buttons for managing themes. */
export function ColorSection() {
  const { t } = useT('settings')
  const { mode, setMode } = useColourMode()
  const theme = useActiveTheme()
  // Used twice: as the visible text of the row and as the accessible name of the toggle.
  const label = t(($) => $.appearance.mode.title)
  return (
    <SettingsSection anchor="color" title={t(($) => $.appearance.color.title)}>
      <SettingsCard>
        <SettingsRow anchor="mode" label={label} size="text">
          <SegmentedToggle
            label={label}
            options={modes.map(
              ([id, Icon]) =>
                [
                  id,
                  <>
                    {/* In a narrow row, the icon is hidden to leave enough space for the text. */}
                    <Icon aria-hidden className="flex-none @max-xl:hidden" />
                    <span className="truncate">{t(($) => $.appearance.mode[id])}</span>
                  </>,
                ] as const,
            )}
            value={mode}
            onChange={setMode}
            className="auto-cols-auto"
          />
        </SettingsRow>
        <ThemeRow />
        <StoreThemesRow />
        <OwnThemeRow theme={theme} />
      </SettingsCard>
      <FolderProblems />
      <SafeModeNotice />
    </SettingsSection>
  )
}

function FolderProblems() {
  const { t } = useT('settings')
  const problems = useThemeFolderStatus((status) => status.problems)
  // Flattens the faults into one line each and puts the folder in front: the folder dusk with the
  // error "theme.css is missing" becomes "dusk theme.css is missing". The list is built again only
  // when the store holds a new array of problems.
  const lines = useMemo(
    () => problems.flatMap(({ folder, errors }) => errors.map((error) => `${folder} ${error}`)),
    [problems],
  )
  // This return has to come after the hooks, because React requires the same hooks in every
  // render.
  if (problems.length === 0) return null
  return (
    <Notice tone="warning" icon={<TriangleAlert />} className="mt-3">
      {t(($) => $.appearance.theme.folder_problems)}
      <div className="mt-2">
        <ThemeProblems errors={lines} />
      </div>
    </Notice>
  )
}

function SafeModeNotice() {
  const { t } = useT('settings')
  const { active, exit } = useThemeSafeMode()
  // The button in the notice calls exit from the same store, so the notice disappears by itself as
  // soon as safe mode is no longer active.
  if (!active) return null
  return (
    <Notice
      tone="warning"
      icon={<TriangleAlert />}
      className="mt-3"
      action={
        <Button variant="outline" size="sm" onClick={exit}>
          {t(($) => $.appearance.theme.safe_mode_exit)}
        </Button>
      }
    >
      {t(($) => $.appearance.theme.safe_mode)}
    </Notice>
  )
}
