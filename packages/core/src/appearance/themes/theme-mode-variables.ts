/*
 * Extracts custom properties from a style sheet by plain text scanning, without a CSS parser.
 * Comments go first, because braces or commas inside them would mislead the later steps. The
 * remaining text is cut into innermost rules, and a rule counts only if one of its selectors
 * stands for a whole mode.
 */
import { isSafeThemeValue, MODE_SELECTOR } from './theme-values.ts'
import type { ThemeTokens } from './theme-tokens-css.ts'

function withoutComments(css: string): string {
  const pieces: string[] = []
  let at = 0
  for (;;) {
    const open = css.indexOf('/*', at)
    const close = open < 0 ? -1 : css.indexOf('*/', open + 2)
    if (close < 0) return pieces.join('') + css.slice(at)
    pieces.push(css.slice(at, open))
    at = close + 2
  }
}

/** Each rule that contains no other rule, including those inside of at-rules. */
function* innermostRules(css: string): Generator<{ selectors: string; body: string }> {
  let selectorsStart = 0
  let open = -1
  for (const { 0: brace, index } of css.matchAll(/[{}]/g)) {
    if (brace === '{') {
      if (open >= 0) selectorsStart = open + 1
      open = index
    } else {
      // The closing brace of a wrapper finds `open` at -1 and yields nothing.
      if (open >= 0) yield { selectors: css.slice(selectorsStart, open), body: css.slice(open + 1, index) }
      open = -1
      selectorsStart = index + 1
    }
  }
}

function* customProperties(body: string): Generator<[name: string, value: string]> {
  for (const declaration of body.split(';')) {
    const colon = declaration.indexOf(':')
    const name = declaration.slice(0, colon).trim()
    // Without a colon the index is -1 and the name is cut wrongly, but the check on `colon` drops
    // it.
    if (colon > 0 && /^--[A-Za-z\d-]+$/.test(name)) yield [name.slice(2), declaration.slice(colon + 1).trim()]
  }
}

/** The variables that a theme's style sheet sets for each mode, for previews of a theme that isn't active. */
export function themeModeVariables(css: string): ThemeTokens {
  const found = { light: new Map<string, string>(), dark: new Map<string, string>() }
  for (const { selectors, body } of innermostRules(withoutComments(css))) {
    const modes = selectors.split(',').flatMap((selector) => MODE_SELECTOR.exec(selector.trim())?.[1] ?? [])
    if (modes.length === 0) continue
    // A later rule overwrites an earlier one, regardless of specificity or media conditions.
    for (const [name, value] of customProperties(body))
      if (isSafeThemeValue(value)) for (const mode of modes) found[mode as 'light' | 'dark'].set(name, value)
  }
  return { light: Object.fromEntries(found.light), dark: Object.fromEntries(found.dark) }
}
