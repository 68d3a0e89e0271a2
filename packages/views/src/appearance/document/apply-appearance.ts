import type { AppearancePreferences } from '@quorvel/core/appearance/preferences/appearance-preferences.ts'
import {
  appearanceRootVariables,
  appearanceStylesheet,
  appearanceThemeAttributes,
} from '@quorvel/core/appearance/preferences/appearance-styles.ts'
import { themeCss } from '@quorvel/core/appearance/themes/theme-css.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { withoutTransitions } from '@quorvel/ui/colour-mode.tsx'

export const THEME_CSS_ELEMENT_ID = 'quorvel-theme'
export const STYLE_ELEMENT_ID = 'quorvel-appearance'

/**
 * They stand after the body. There they override the application's own style sheets, also those that screens add to the head later, without
 * being moved, which would make the browser parse them again.
 */
function styleElement(id: string): HTMLElement {
  const present = document.getElementById(id)
  if (present) return present
  const element = Object.assign(document.createElement('style'), { id })
  document.documentElement.append(element)
  return element
}

/** Puts a theme and the preferences on the document. Returns what removes the attributes and variables again. */
export function applyAppearance(theme: ThemeRecord, preferences: AppearancePreferences): () => void {
  const { style } = document.documentElement
  const attributes = Object.entries(appearanceThemeAttributes(theme, preferences))
  const variables = Object.entries(appearanceRootVariables(preferences))
  const sheets = [
    { element: styleElement(THEME_CSS_ELEMENT_ID), css: themeCss(theme) },
    // Last, so that it overrides the theme.
    { element: styleElement(STYLE_ELEMENT_ID), css: appearanceStylesheet(theme, preferences) },
  ]

  const write = () => {
    for (const [name, value] of attributes) if (value !== null) document.documentElement.setAttribute(name, value)
    for (const [name, value] of variables)
      if (value === null) style.removeProperty(name)
      else style.setProperty(name, value)
    // A sheet that stays the same isn't parsed again: a theme can have half a megabyte, and a slider changes only the preferences.
    for (const { element, css } of sheets) if (element.textContent !== css) element.textContent = css
  }
  // Holding transitions back restyles the page, which the default look at the start has no need of.
  if (sheets.some(({ element, css }) => css || element.textContent)) withoutTransitions(write)
  else write()

  return () => {
    for (const [name] of attributes) document.documentElement.removeAttribute(name)
    for (const [name] of variables) style.removeProperty(name)
  }
}

export function removeAppearanceSheets(): void {
  for (const id of [THEME_CSS_ELEMENT_ID, STYLE_ELEMENT_ID]) document.getElementById(id)?.remove()
}
