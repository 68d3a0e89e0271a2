/*
 * Shows the settings for the text of written content: its fonts, size and line spacing, with a
 * sample above them. Values come straight from the appearance store, and each control writes back
 * only its own field. The size has two controls that share one field, `contentSize`, which holds
 * either a number or `'ui'` for following the interface.
 */
import { CONTENT_LEADINGS, CONTENT_SIZES } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'
import { CjkFontSelect } from './cjk-font-select.tsx'
import { CodeFontSelect } from './code-font-select.tsx'
import { FontSizeSlider } from './font-size-slider.tsx'
import { LatinFontSelect } from './latin-font-select.tsx'

export function ContentTextSection() {
  const { t } = useT('settings')
  // Used without a selector, so the section renders again on any change in the store. It needs
  // `fontSize` as well, although that is the interface's size, because the content can follow it.
  const { fontSize, contentFont, contentCjkFont, codeFont, contentSize, contentLeading, set } = useAppearanceStore()
  // This label and the two below are used twice: as the visible text of a row and as the
  // accessible name of its control.
  const sizeLabel = t(($) => $.appearance.content_size.title)
  const followLabel = t(($) => $.appearance.content_size.follow)
  const leadingLabel = t(($) => $.appearance.content_leading.title)
  // While following, the slider shows the interface's size and marks it as the default. With a
  // `fontSize` of 15, it stands at 15, and moving it to 17 stores 17, which also turns the switch
  // off. Turning the switch off directly stores 15, so the text keeps its size at that moment but
  // no longer changes with the interface. Turning it on replaces the number with `'ui'`, so an
  // earlier size isn't remembered.
  const followsInterface = contentSize === 'ui'
  // `LatinFontSelect` gets no `themeFont` here, so the default font keeps its own name in the
  // list. The theme's font is reached through the entry that follows the interface.
  return (
    <SettingsSection
      anchor="content-text"
      title={t(($) => $.appearance.content_text.title)}
      description={t(($) => $.appearance.content_text.description)}
    >
      <SettingsCard>
        <div data-appearance-content-sample="" data-qv="content" className="written-content bg-page-canvas px-4 py-3.5">
          <p>{t(($) => $.appearance.content_text.sample)}</p>
        </div>
        <SettingsRow anchor="content-latin-font" label={t(($) => $.appearance.latin_font.title)} size="select">
          <LatinFontSelect value={contentFont} follow onChange={(next) => set({ contentFont: next })} />
        </SettingsRow>
        <SettingsRow
          anchor="content-cjk-font"
          label={t(($) => $.appearance.cjk_font.title)}
          description={t(($) => $.appearance.cjk_font.description)}
          size="select"
        >
          <CjkFontSelect value={contentCjkFont} follow onChange={(next) => set({ contentCjkFont: next })} />
        </SettingsRow>
        <SettingsRow
          anchor="code-font"
          label={t(($) => $.appearance.code_font.title)}
          description={t(($) => $.appearance.code_font.description)}
          size="select"
        >
          <CodeFontSelect value={codeFont} onChange={(next) => set({ codeFont: next })} />
        </SettingsRow>
        <SettingsRow
          anchor="content-size"
          label={sizeLabel}
          description={t(($) => $.appearance.content_size.description)}
          size="text"
        >
          <FontSizeSlider
            label={sizeLabel}
            sizes={CONTENT_SIZES}
            value={followsInterface ? fontSize : contentSize}
            isDefault={followsInterface}
            onChange={(next) => set({ contentSize: next })}
          />
        </SettingsRow>
        <SettingsRow anchor="content-size-follow" label={followLabel}>
          <Switch
            aria-label={followLabel}
            checked={followsInterface}
            onCheckedChange={(next) => set({ contentSize: next ? 'ui' : fontSize })}
          />
        </SettingsRow>
        <SettingsRow anchor="content-leading" label={leadingLabel} size="select-wide">
          <SegmentedToggle
            label={leadingLabel}
            options={CONTENT_LEADINGS.map((id) => [id, t(($) => $.appearance.content_leading[id])] as const)}
            value={contentLeading}
            onChange={(next) => set({ contentLeading: next })}
          />
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}
