/*
 * Offers the colour mode and the colour theme as two lists on one palette page. Both filter by the
 * same text, and a list without matches disappears together with its heading: "night" is a keyword
 * of the dark mode and can leave that row alone. A choice takes effect through the colour mode's
 * setter or the appearance store.
 */
import { useColorThemes } from '@quorvel/core/appearance/active-theme.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { type ColourMode, useColourMode } from '@quorvel/ui/colour-mode.tsx'
import { Monitor, Moon, Sun, type LucideIcon } from 'lucide-react'
import { ThemeSwatch } from '../../appearance/theme-swatch.tsx'
import { OptionList } from './option-list.tsx'

/**
 * The keywords supplement the translated labels, so that the English and Chinese words are found
 * in any language.
 */
const modes = [
  { mode: 'light', icon: Sun, keywords: ['light', 'bright', '浅色'] },
  { mode: 'dark', icon: Moon, keywords: ['dark', 'night', '深色'] },
  { mode: 'system', icon: Monitor, keywords: ['system', 'auto', '系统'] },
] as const satisfies { mode: ColourMode; icon: LucideIcon; keywords: string[] }[]

export function ThemePage({ query }: { query: string }) {
  const { t } = useT('search')
  const { t: layout } = useT('layout')
  // The chosen mode can be "system", and the check mark compares with that. The swatches are drawn
  // in the resolved mode instead.
  const { mode: currentMode, resolvedMode, setMode } = useColourMode()
  const { themes, selected } = useColorThemes()
  const labelOf = useThemeLabel()
  return (
    <>
      <OptionList
        heading={layout(($) => $.account.mode)}
        query={query}
        options={modes.map(({ mode, icon: Icon, keywords }) => ({
          value: `theme:${mode}`,
          label: t(($) => $.theme[mode]),
          keywords,
          icon: <Icon size={16} />,
          isCurrent: mode === currentMode,
          currentLabel: t(($) => $.commands.current_mode_aria),
          onPick: () => setMode(mode),
        }))}
      />
      <OptionList
        heading={layout(($) => $.account.theme)}
        query={query}
        options={themes.map((theme) => ({
          value: `color-theme:${theme.id}`,
          label: labelOf(theme),
          keywords: [theme.id, theme.name],
          icon: <ThemeSwatch theme={theme} mode={resolvedMode} />,
          isCurrent: theme.id === selected.id,
          currentLabel: t(($) => $.commands.current_theme_aria),
          // The palette has closed by now, so this writes to the store directly and needs nothing
          // from the page.
          onPick: () => useAppearanceStore.setState({ theme: theme.id }),
        }))}
      />
    </>
  )
}
