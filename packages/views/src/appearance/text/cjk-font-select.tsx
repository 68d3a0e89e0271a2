/*
 * Lets the user choose a CJK font from the built-in ones and, where available, from those of the
 * device. Both kinds become `Face` entries, so the same function renders them and `FaceSelect` can
 * find the selected one. The device's fonts are requested through an extra entry in the list, and
 * the status of that request decides which entry or note is shown below them.
 */
import { CJK_FONTS, cjkFontStack, type CjkChoice } from '@quorvel/core/appearance/preferences/fonts.ts'
import { useLocalCjkFonts } from '@quorvel/core/appearance/preferences/local-cjk-fonts.ts'
import { isLocalFont, localFont, localFontFamily } from '@quorvel/core/appearance/preferences/local-font.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SelectGroup, SelectItem, SelectLabel, SelectSeparator } from '@quorvel/ui/components/select.tsx'
import { FaceName, FaceNote, FaceSelect, type Face } from './face-select.tsx'

/**
 * The value of an entry that isn't a font: selecting it lists the fonts of the device, for which the browser may ask
 * for permission.
 */
const LOAD_LOCAL_FONTS = 'load-local-fonts'

/**
 * `follow` can be true only if `Value` includes `'ui'`. A caller that can't store `'ui'` thus
 * can't offer it by mistake.
 */
interface CjkFontSelectProps<Value extends 'ui' | CjkChoice> {
  value: Value
  /** Whether the list includes the option to use the interface's font. */
  follow?: 'ui' extends Value ? boolean : false
  onChange: (value: Value) => void
}

export function CjkFontSelect<Value extends 'ui' | CjkChoice>({ value, follow, onChange }: CjkFontSelectProps<Value>) {
  const { t } = useT('settings')
  const { status, families, load } = useLocalCjkFonts()
  const sample = t(($) => $.appearance.cjk_font.sample)

  // The `'ui'` entry has no font stack, so its name appears in the surrounding text's font.
  const builtIn = [...(follow ? (['ui'] as const) : []), ...CJK_FONTS].map((id): Face<string> =>
    id === 'ui'
      ? { value: id, name: t(($) => $.appearance.follow_ui) }
      : { value: id, name: t(($) => $.appearance.cjk_font[id]), stack: cjkFontStack(id) },
  )
  // Converts the family names to the form in which a choice is stored, so that they can be
  // compared with `value`. A selected font that is already listed isn't added again, which would
  // give two items the same key.
  const listed = families.map(localFont)
  // Includes the selected font even if the fonts of the device haven't been listed yet.
  const local = (isLocalFont(value) && !listed.includes(value) ? [value, ...listed] : listed).map(
    (choice): Face<string> => ({ value: choice, name: localFontFamily(choice), stack: cjkFontStack(choice) }),
  )
  const entry = (face: Face<string>) => (
    <SelectItem key={face.value} value={face.value}>
      <FaceName {...face} />
      {face.value !== 'ui' && <FaceNote {...(face.stack && { stack: face.stack })}>{sample}</FaceNote>}
    </SelectItem>
  )
  // Stays undefined for `'idle'`, for `'unavailable'`, and for `'ready'` with at least one family.
  const note =
    status === 'loading'
      ? t(($) => $.appearance.cjk_font.loading)
      : status === 'error'
        ? t(($) => $.appearance.cjk_font.load_failed)
        : status === 'ready' && families.length === 0
          ? t(($) => $.appearance.cjk_font.none)
          : undefined
  // The loading entry is handled in `onChange` and never reaches the caller. The cast to `Value`
  // relies on this. The group of device fonts also appears when they are unavailable, provided
  // that a local font is selected.
  return (
    <FaceSelect
      label={t(($) => $.appearance.cjk_font.title)}
      faces={[...builtIn, ...local]}
      value={value}
      className="w-auto min-w-80"
      onChange={(next) => (next === LOAD_LOCAL_FONTS ? void load() : onChange(next as Value))}
    >
      <SelectGroup>
        <SelectLabel>{t(($) => $.appearance.cjk_font.built_in)}</SelectLabel>
        {builtIn.map(entry)}
      </SelectGroup>
      {(status !== 'unavailable' || local.length > 0) && (
        <>
          <SelectSeparator />
          <SelectGroup>
            <SelectLabel>{t(($) => $.appearance.cjk_font.local)}</SelectLabel>
            {local.map(entry)}
            {(status === 'idle' || status === 'error') && (
              <SelectItem value={LOAD_LOCAL_FONTS} className="text-muted-foreground">
                {t(($) => $.appearance.cjk_font.load_local)}
              </SelectItem>
            )}
            {note && (
              <div role="status" className="px-2 py-1.5 text-caption text-muted-foreground">
                {note}
              </div>
            )}
          </SelectGroup>
        </>
      )}
    </FaceSelect>
  )
}
