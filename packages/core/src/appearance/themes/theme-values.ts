/** Checks of the short values that a theme, or a person, puts into a variable. */

export const HEX_COLOR = /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i

/** A selector whose rules hold for a whole mode, which is captured. */
export const MODE_SELECTOR = /^(?::root|html)?\.theme-(light|dark)$/

/** Begins the root's attribute for each switch and choice of the theme. */
export const THEME_OPTION_ATTR_PREFIX = 'data-theme-option-'

const SAFE_VALUE = /^[\w\s#.,%()/+-]{1,200}$/
/** Would load something, or read what the page doesn't show. */
const UNSAFE_FUNCTION = /(?<!\w)(?:url|image|image-set|cross-fade|element|expression|attr|env|src)\s*\(/i

const FONT_VAR = /var\(--[a-z\d-]+\)/g
const SAFE_FONT_VALUE = /^[\p{L}\p{N} "',._-]+$/u

/** An open parenthesis would swallow the rules that are written after the value. */
function closesParentheses(value: string): boolean {
  let open = 0
  for (const character of value) {
    if (character === '(') open += 1
    if (character === ')') open -= 1
    if (open < 0) return false
  }
  return open === 0
}

/** A colour, length, shadow or the like, which can neither end its declaration nor fetch anything. */
export const isSafeThemeValue = (value: unknown): value is string =>
  typeof value === 'string' && SAFE_VALUE.test(value) && !UNSAFE_FUNCTION.test(value) && closesParentheses(value)

const closesQuotes = (value: string) => !/["']/.test(value.replace(/"[^"]*"|'[^']*'/g, ''))

/** A list of font families. */
export const isSafeFontValue = (value: unknown): value is string =>
  typeof value === 'string' &&
  value.length > 0 &&
  value.length <= 300 &&
  SAFE_FONT_VALUE.test(value.replace(FONT_VAR, 'x')) &&
  closesQuotes(value)
