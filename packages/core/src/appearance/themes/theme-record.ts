/** One text for all languages, or one for each language. */
export type ThemeText = string | Record<string, string>

export interface ThemeOptionChoice {
  value: string
  label: ThemeText
  /** The colour shown beside the choice. */
  swatch?: string
}

/** The type of an option, with the fields that only this type has. */
export type ThemeOptionKind =
  | { type: 'heading' }
  | { type: 'toggle'; default: boolean }
  | { type: 'select' | 'variable-select'; default: string; choices: ThemeOptionChoice[] }
  | { type: 'color'; default: { light: string; dark: string } }
  | { type: 'number' | 'slider'; default: number; min?: number; max?: number; step?: number; unit?: string }
  | { type: 'text' | 'font'; default: string }

/** A setting that a theme offers. */
export type ThemeOption = ThemeOptionKind & {
  id: string
  label: ThemeText
  description?: ThemeText
}

/** A theme, built in or installed. */
export interface ThemeRecord {
  apiVersion: 1
  id: string
  name: string
  author?: string
  version?: string
  description?: string
  options?: ThemeOption[]
  css: string
  /** Images and fonts as data URLs, by path. */
  assets?: Record<string, string>
}

/** Errors are worded for the theme's author. */
export type ThemeReadResult = { ok: true; theme: ThemeRecord } | { ok: false; errors: string[] }
