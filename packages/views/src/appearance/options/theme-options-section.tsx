/*
 * Renders the options that the active theme declares as one settings section, with a card for each
 * group of options. Saved values come from the appearance store, where they are kept by theme id
 * and then by option id. Each row gets its value through `themeOptionValue`, and a change is
 * written back under the same two ids. The reset button removes the theme's whole entry and leaves
 * those of other themes in place. A theme without options renders nothing.
 */
import { useActiveTheme } from '@quorvel/core/appearance/active-theme.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { localizedText, themeOptionValue } from '@quorvel/core/appearance/themes/theme-options.ts'
import type { ThemeOption } from '@quorvel/core/appearance/themes/theme-record.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { ownValue } from '@quorvel/core/lib/own-value.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { ThemeOptionRow, type EditableOption } from './theme-option-row.tsx'

interface OptionGroup {
  heading?: ThemeOption
  options: EditableOption[]
}

/** Groups a theme's options by their headings. Options before the first heading are in a group without a title. */
export function optionGroups(options: readonly ThemeOption[]): OptionGroup[] {
  const groups: OptionGroup[] = []
  for (const option of options) {
    // A heading opens a new group even if no option follows it. Two headings in a row therefore
    // give a group with an empty `options` list, which the section shows as a heading without a
    // card.
    if (option.type === 'heading') groups.push({ heading: option, options: [] })
    else {
      // Applies only when the list starts with an option that isn't a heading. For example, `[a,
      // H, b]` gives `[{ options: [a] }, { heading: H, options: [b] }]`.
      if (groups.length === 0) groups.push({ options: [] })
      groups.at(-1)!.options.push(option)
    }
  }
  return groups
}

/** The settings that the current theme defines. */
export function ThemeOptionsSection() {
  const { t } = useT('settings')
  const locale = useLocale()
  const theme = useActiveTheme()
  const labelOf = useThemeLabel()
  const themeOptions = useAppearanceStore((state) => state.themeOptions)
  const set = useAppearanceStore((state) => state.set)
  const setThemeOption = useAppearanceStore((state) => state.setThemeOption)
  // This return must stay below the hooks: React needs the same hooks in the same order on each
  // render, and the active theme can change while the section is mounted.
  if (!theme.options?.length) return null
  // While this is falsy, the reset button is disabled and `themeOptionValue` gets no stored value
  // for the rows.
  const chosen = ownValue(themeOptions, theme.id)
  return (
    <SettingsSection
      anchor="theme-options"
      title={t(($) => $.appearance.theme_options.title)}
      description={t(($) => $.appearance.theme_options.description, { name: labelOf(theme) })}
      action={
        <Button
          variant="ghost"
          size="xs"
          disabled={!chosen}
          onClick={() => set({ themeOptions: omit(themeOptions, [theme.id]) })}
        >
          {t(($) => $.appearance.theme_options.reset)}
        </Button>
      }
    >
      {optionGroups(theme.options).map(({ heading, options }, index) => (
        <div key={heading?.id ?? index}>
          {heading && (
            <div className="mt-4">
              <h4 className="text-label">{localizedText(heading.label, locale)}</h4>
              {heading.description && (
                <p className="text-caption text-pretty text-muted-foreground">
                  {localizedText(heading.description, locale)}
                </p>
              )}
            </div>
          )}
          {options.length > 0 && (
            <SettingsCard>
              {options.map((option) => (
                <ThemeOptionRow
                  // The key includes the theme, because another theme can have an option with the same id but a
                  // different type.
                  key={`${theme.id} ${option.id}`}
                  option={option}
                  locale={locale}
                  value={themeOptionValue(option, chosen && ownValue(chosen, option.id))}
                  onChange={(value) => setThemeOption(theme.id, option.id, value)}
                />
              ))}
            </SettingsCard>
          )}
        </div>
      ))}
    </SettingsSection>
  )
}
