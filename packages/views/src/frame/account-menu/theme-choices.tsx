/*
 * Renders a radio group with one item for each color theme, made of a swatch and a label. The
 * checked item comes from useColorThemes and a choice is written to the appearance store, so the
 * component keeps no selection of its own and shows a new one only when the hook reports it.
 */
import { useColorThemes } from '@quorvel/core/appearance/active-theme.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import {
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ThemeSwatch } from '../../appearance/theme-swatch.tsx'

/** The submenu for choosing a theme. It stays open after a choice, so that users can try several themes. */
export default function ThemeChoices() {
  const { t } = useT('layout')
  const { themes, selected } = useColorThemes()
  const choose = useAppearanceStore((state) => state.set)
  const labelOf = useThemeLabel()
  // Each swatch gets this same mode, so the previews in the list differ only by theme.
  const mode = useAppliedMode()
  return (
    <DropdownMenuRadioGroup value={selected.id} onValueChange={(theme: string) => choose({ theme })}>
      <DropdownMenuLabel>{t(($) => $.account.theme)}</DropdownMenuLabel>
      {themes.map((theme) => (
        <DropdownMenuRadioItem key={theme.id} value={theme.id} closeOnClick={false}>
          <ThemeSwatch theme={theme} mode={mode} />
          <span className="truncate">{labelOf(theme)}</span>
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  )
}
