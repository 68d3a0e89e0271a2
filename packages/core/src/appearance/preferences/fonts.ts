import { isLocalFont, localFontFamily, type LocalFont } from './local-font.ts'

/**
 * Fonts that people can choose. Inter and Geist Mono are bundled. The others name fonts that every system has. A
 * default has no font stack, so that the theme's variable applies.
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

/** The font stack for text in one font. */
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

/**
 * Fonts for Chinese, Japanese and Korean. The system font depends on the interface language, so the stacks are in
 * tokens.css.
 */
export const CJK_FONTS = ['sans', 'serif'] as const
export type CjkFont = (typeof CJK_FONTS)[number]
export type CjkChoice = CjkFont | LocalFont

export const isCjkChoice = (value: unknown): value is CjkChoice =>
  CJK_FONTS.some((font) => font === value) || isLocalFont(value)

export const cjkFontStack = (choice: CjkChoice): string =>
  isLocalFont(choice) ? `"${localFontFamily(choice)}"` : `var(--font-cjk-${choice})`
