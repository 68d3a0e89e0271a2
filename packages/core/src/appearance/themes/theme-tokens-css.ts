/** Selects the parts of the window around the page. Themes can set variables for them separately. */
export const FRAME_ANCHORS =
  ':is([data-qv="app-rail"], [data-qv="window-toolbar"], [data-qv="tab-bar"], [data-qv="bottom-bar"])'

/** Values by variable name, without the leading hyphens. */
type Variables = Record<string, string>
export interface ThemeTokens {
  light: Variables
  dark: Variables
}

/** Formats variables as CSS rules for each colour mode. `readable` adds line breaks for people who edit the result. */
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
