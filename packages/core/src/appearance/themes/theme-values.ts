/** Validation of short CSS values that a theme or a person can set. */

export const HEX_COLOR = /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i
export const isHexColor = (value: unknown): value is string => typeof value === 'string' && HEX_COLOR.test(value)

/** A selector for a whole colour mode. Captures the mode. */
export const MODE_SELECTOR = /^(?::root|html)?\.theme-(light|dark)$/

/** Prefix of the root attributes for a theme's switches and choices. */
export const THEME_OPTION_ATTR_PREFIX = 'data-theme-option-'

const SAFE_VALUE = /^[\w\s#.,%()/+-]{1,200}$/
/** Functions that can load a resource, or read data that the page does not show. */
const UNSAFE_FUNCTION = /(?<!\w)(?:url|image|image-set|cross-fade|element|expression|attr|env|src)\s*\(/i

const FONT_VAR = /var\(--[a-z\d-]+\)/g
const SAFE_FONT_VALUE = /^[\p{L}\p{N} "',._-]+$/u

/** An unclosed parenthesis would swallow the rules after the value. */
function closesParentheses(value: string): boolean {
  let open = 0
  for (const character of value) {
    if (character === '(') open += 1
    if (character === ')') open -= 1
    if (open < 0) return false
  }
  return open === 0
}

/** Whether the value is a colour, length, shadow or similar that can neither end its declaration nor load anything. */
export const isSafeThemeValue = (value: unknown): value is string =>
  typeof value === 'string' && SAFE_VALUE.test(value) && !UNSAFE_FUNCTION.test(value) && closesParentheses(value)

const closesQuotes = (value: string) => !/["']/.test(value.replace(/"[^"]*"|'[^']*'/g, ''))

/** Whether the value is a list of font families that can't end its declaration. */
export const isSafeFontValue = (value: unknown): value is string =>
  typeof value === 'string' &&
  value.length > 0 &&
  value.length <= 300 &&
  SAFE_FONT_VALUE.test(value.replace(FONT_VAR, 'x')) &&
  closesQuotes(value)
