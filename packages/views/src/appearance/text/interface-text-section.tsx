/*
 * Shows the settings for the interface's own text: its Latin font, CJK font and size. Values come
 * from the appearance store, and each control writes its own field back through `set`. Neither
 * font list offers to follow the interface, because these are the settings that such an option
 * refers to.
 */
import { DEFAULT_APPEARANCE, FONT_SIZES } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { CjkFontSelect } from './cjk-font-select.tsx'
import { FontSizeSlider } from './font-size-slider.tsx'
import { LatinFontSelect } from './latin-font-select.tsx'
import { useThemeSetsFont } from './use-theme-sets-font.ts'

export function InterfaceTextSection() {
  const { t } = useT('settings')
  const { uiFont, uiCjkFont, fontSize, set } = useAppearanceStore()
  // Passed to the Latin font list, which then presents its default entry as the theme's font. The
  // CJK list has no such case.
  const hasThemeFont = useThemeSetsFont('font-ui')
  const sizeLabel = t(($) => $.appearance.font_size.title)
  // The slider marks the size as the default by comparing it with `DEFAULT_APPEARANCE`. A user who
  // moves back to that size therefore sees it marked as the default again.
  return (
    <SettingsSection
      anchor="ui-text"
      title={t(($) => $.appearance.ui_text.title)}
      description={t(($) => $.appearance.ui_text.description)}
    >
      <SettingsCard>
        <SettingsRow anchor="ui-latin-font" label={t(($) => $.appearance.latin_font.title)} size="select">
          <LatinFontSelect value={uiFont} themeFont={hasThemeFont} onChange={(next) => set({ uiFont: next })} />
        </SettingsRow>
        <SettingsRow
          anchor="ui-cjk-font"
          label={t(($) => $.appearance.cjk_font.title)}
          description={t(($) => $.appearance.cjk_font.description)}
          size="select"
        >
          <CjkFontSelect value={uiCjkFont} onChange={(next) => set({ uiCjkFont: next })} />
        </SettingsRow>
        <SettingsRow
          anchor="font-size"
          label={sizeLabel}
          description={t(($) => $.appearance.font_size.description)}
          size="text"
        >
          <FontSizeSlider
            label={sizeLabel}
            sizes={FONT_SIZES}
            value={fontSize}
            isDefault={fontSize === DEFAULT_APPEARANCE.fontSize}
            onChange={(next) => set({ fontSize: next })}
          />
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}
