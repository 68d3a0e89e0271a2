/** The parts of the window around the page. Themes may give them variables of their own. */
export const FRAME_ANCHORS =
  ':is([data-qv="app-rail"], [data-qv="window-toolbar"], [data-qv="tab-bar"], [data-qv="bottom-bar"])'

/** Values by the name of their variable, which is written without its hyphens. */
type Variables = Record<string, string>
export interface ThemeTokens {
  light: Variables
  dark: Variables
}

/** A table of variables as rules for each colour mode. `readable` is the form that people edit. */
export function themeTokensCss(
  { tokens, frame = {} }: { tokens: ThemeTokens; frame?: Partial<ThemeTokens> },
  { readable = false } = {},
): string {
  const blocks: [selector: string, variables?: Variables][] = [
    ['.theme-light', tokens.light],
    ['.theme-dark', tokens.dark],
    [`.theme-light ${FRAME_ANCHORS}`, frame.light],
    [`.theme-dark ${FRAME_ANCHORS}`, frame.dark],
  ]
  const rules = blocks.flatMap(([selector, variables = {}]) => {
    const lines = Object.entries(variables).map(([name, value]) => `--${name}: ${value};`)
    if (lines.length === 0) return []
    return readable
      ? [selector + ' {\n' + lines.map((line) => `  ${line}\n`).join('') + '}']
      : [`${selector} { ${lines.join(' ')} }`]
  })
  return rules.join(readable ? '\n\n' : '\n')
}
