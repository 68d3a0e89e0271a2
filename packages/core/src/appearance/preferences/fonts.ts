import { isLocalFont, localFontFamily, type LocalFont } from './local-font.ts'

/**
 * The faces that people choose from. Inter and Geist Mono come with the application; the others name what every system has, so that each
 * choice really draws. A default has no stack: it leaves the variable to the theme.
 */

export const UI_FONTS = ['inter', 'system', 'serif', 'mono'] as const
export type UiFont = (typeof UI_FONTS)[number]

export const UI_FONT_NAME: Record<UiFont, string> = {
  inter: 'Inter',
  system: 'System UI',
  serif: 'System Serif',
  mono: 'Geist Mono',
}

const GEIST_MONO = "'Geist Mono Variable', 'Geist Mono'"

export const UI_FONT_FAMILIES: Record<UiFont, string> = {
  inter: "'Inter Variable', 'Inter'",
  system: 'system-ui',
  serif: "Charter, Georgia, Cambria, 'Noto Serif', serif",
  mono: GEIST_MONO,
}

/** A whole stack, to draw text in one face. */
export const uiFontStack = (font: UiFont): string => `${UI_FONT_FAMILIES[font]}, system-ui, sans-serif`

export const CODE_FONTS = ['geist-mono', 'system-mono'] as const
export type CodeFont = (typeof CODE_FONTS)[number]

export const CODE_FONT_NAME: Record<CodeFont, string> = { 'geist-mono': 'Geist Mono', 'system-mono': 'System Mono' }

const SYSTEM_MONO = "ui-monospace, 'SF Mono', Menlo, Consolas, 'DejaVu Sans Mono', monospace"

export const CODE_FONT_FAMILIES: Record<CodeFont, string | null> = { 'geist-mono': null, 'system-mono': SYSTEM_MONO }

export const CODE_FONT_SAMPLE: Record<CodeFont, string> = {
  'geist-mono': `${GEIST_MONO}, monospace`,
  'system-mono': SYSTEM_MONO,
}

/** Faces for Chinese, Japanese and Korean. Which system font each names depends on the interface language, so the tokens hold them. */
export const CJK_FONTS = ['sans', 'serif'] as const
export type CjkFont = (typeof CJK_FONTS)[number]
export type CjkChoice = CjkFont | LocalFont

export const isCjkChoice = (value: unknown): value is CjkChoice =>
  CJK_FONTS.some((font) => font === value) || isLocalFont(value)

export const cjkFontStack = (choice: CjkChoice): string =>
  isLocalFont(choice) ? `"${localFontFamily(choice)}"` : `var(--font-cjk-${choice})`
