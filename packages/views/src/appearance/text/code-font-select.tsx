/*
 * Lets the user choose the font for code, with each name shown in its own font and a short
 * description beside it. If the theme sets a code font, that font takes the place of the default
 * entry.
 */
import { DEFAULT_APPEARANCE } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import {
  CODE_FONT_NAME,
  CODE_FONT_SAMPLE,
  CODE_FONTS,
  type CodeFont,
} from '@quorvel/core/appearance/preferences/fonts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SelectItem } from '@quorvel/ui/components/select.tsx'
import { FaceName, FaceNote, FaceSelect, type Face } from './face-select.tsx'
import { useThemeSetsFont } from './use-theme-sets-font.ts'

interface CodeFontSelectProps {
  value: CodeFont
  onChange: (value: CodeFont) => void
}

export function CodeFontSelect({ value, onChange }: CodeFontSelectProps) {
  const { t } = useT('settings')
  const hasThemeFont = useThemeSetsFont('font-mono')
  // Only the name and stack of the default entry change. Its value remains the default id, so the
  // stored preference is the same with or without a theme font.
  const faces = CODE_FONTS.map((id): Face<CodeFont> =>
    hasThemeFont && id === DEFAULT_APPEARANCE.codeFont
      ? { value: id, name: t(($) => $.appearance.theme_font), stack: 'var(--font-mono)' }
      : { value: id, name: CODE_FONT_NAME[id], stack: CODE_FONT_SAMPLE[id] },
  )
  return (
    <FaceSelect label={t(($) => $.appearance.code_font.title)} {...{ faces, value, onChange }}>
      {faces.map((face) => (
        <SelectItem key={face.value} value={face.value}>
          <FaceName {...face} />
          <FaceNote>{t(($) => $.appearance.code_font[face.value])}</FaceNote>
        </SelectItem>
      ))}
    </FaceSelect>
  )
}
