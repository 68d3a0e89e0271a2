/*
 * Lets the user choose a Latin font, for the interface or for content. The list is built from the
 * font ids, with an optional first entry for following the interface, and the same entries serve
 * both the closed control and the open list.
 */
import { DEFAULT_APPEARANCE } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import { UI_FONT_NAME, UI_FONTS, uiFontStack, type UiFont } from '@quorvel/core/appearance/preferences/fonts.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SelectItem } from '@quorvel/ui/components/select.tsx'
import { FaceName, FaceNote, FaceSelect, type Face } from './face-select.tsx'

interface LatinFontSelectProps<Value extends 'ui' | UiFont> {
  value: Value
  /** Whether the list includes the option to use the interface's font. */
  follow?: 'ui' extends Value ? boolean : false
  /** Whether the current theme sets the font of the interface. */
  themeFont?: boolean
  onChange: (value: Value) => void
}

export function LatinFontSelect<Value extends 'ui' | UiFont>({
  value,
  follow,
  themeFont = false,
  onChange,
}: LatinFontSelectProps<Value>) {
  const { t } = useT('settings')
  const faces = [...(follow ? (['ui'] as const) : []), ...UI_FONTS].map((id): Face<'ui' | UiFont> => {
    // Has no stack, since it stands for whichever font the interface uses. Handling it first also
    // narrows `id` to a real font for the lookups below.
    if (id === 'ui') return { value: id, name: t(($) => $.appearance.follow_ui) }
    // The default entry keeps its id but shows the theme's font, so choosing it stores the normal
    // default.
    if (themeFont && id === DEFAULT_APPEARANCE.uiFont)
      return { value: id, name: t(($) => $.appearance.theme_font), stack: 'var(--font-ui)' }
    return { value: id, name: UI_FONT_NAME[id], stack: uiFontStack(id) }
  })
  return (
    <FaceSelect
      label={t(($) => $.appearance.latin_font.title)}
      faces={faces}
      value={value}
      onChange={(next) => onChange(next as Value)}
    >
      {faces.map((face) => (
        <SelectItem key={face.value} value={face.value}>
          <FaceName {...face} />
          {face.value !== 'ui' && <FaceNote>{t(($) => $.appearance.ui_font[face.value])}</FaceNote>}
        </SelectItem>
      ))}
    </FaceSelect>
  )
}
