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
 * Returns the `style` element with this id, and creates it if necessary. It is placed after the body, so that it
 * overrides all style sheets in the head, even those that are added later. If it were in the head, it would have to be
 * moved each time, and the browser would parse it again.
 */
function styleElement(id: string): HTMLElement {
  const present = document.getElementById(id)
  if (present) return present
  const element = Object.assign(document.createElement('style'), { id })
  document.documentElement.append(element)
  return element
}

/**
 * Applies a theme and the user's preferences to the document. Returns a function that removes the attributes and
 * variables.
 */
export function applyAppearance(theme: ThemeRecord, preferences: AppearancePreferences): () => void {
  const { style } = document.documentElement
  const attributes = Object.entries(appearanceThemeAttributes(theme, preferences))
  const variables = Object.entries(appearanceRootVariables(preferences))
  const sheets = [
    { element: styleElement(THEME_CSS_ELEMENT_ID), css: themeCss(theme) },
    // This style sheet must be last, because the preferences override the theme.
    { element: styleElement(STYLE_ELEMENT_ID), css: appearanceStylesheet(theme, preferences) },
  ]

  const write = () => {
    for (const [name, value] of attributes) if (value !== null) document.documentElement.setAttribute(name, value)
    for (const [name, value] of variables)
      if (value === null) style.removeProperty(name)
      else style.setProperty(name, value)
    // Unchanged style sheets aren't written, because the browser would parse them again. A theme can have half a
    // megabyte, and a slider only changes the preferences.
    for (const { element, css } of sheets) if (element.textContent !== css) element.textContent = css
  }
  // Disabling transitions recomputes the styles of the whole page. This is skipped at startup with the default theme,
  // which has no style sheets.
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
