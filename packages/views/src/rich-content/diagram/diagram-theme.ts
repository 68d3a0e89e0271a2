/**
 * The font for measuring, showing and exporting diagrams. Mermaid measures labels in the page but shows them in a frame, which
 * can't load the application's font. These fonts have the same metrics on all systems.
 */
export const DIAGRAM_FONT = "'Helvetica Neue', Helvetica, Arial, 'Liberation Sans', sans-serif"

const colours = {
  primaryColor: ['--muted', 'rgb(245, 245, 245)'],
  primaryBorderColor: ['--primary', 'rgb(59, 130, 246)'],
  primaryTextColor: ['--foreground', 'rgb(17, 24, 39)'],
  lineColor: ['--muted-foreground', 'rgb(107, 114, 128)'],
} as const

/** Converts a colour to `rgb()` notation, because Mermaid calculates with colours and can't parse newer formats. */
function toLegacyColor(color: string, fallback: string, ownerDocument: Document): string {
  const canvas = ownerDocument.createElement('canvas')
  canvas.width = 1
  canvas.height = 1
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return fallback
  // If the canvas doesn't recognise the colour, it keeps this black.
  context.fillStyle = '#000'
  context.fillStyle = color || fallback
  context.fillRect(0, 0, 1, 1)
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data
  return `rgb(${red}, ${green}, ${blue})`
}

/** Returns the value of a theme variable at this element. */
export function resolveCssColor(host: HTMLElement | null, variableName: string, fallback: string): string {
  if (!host) return fallback
  const probe = host.ownerDocument.createElement('span')
  probe.hidden = true
  probe.style.color = `var(${variableName})`
  host.append(probe)
  const { color } = getComputedStyle(probe)
  probe.remove()
  return toLegacyColor(color || fallback, fallback, host.ownerDocument)
}

export const getMermaidThemeVariables = (host: HTMLElement | null): Record<string, string> => ({
  ...Object.fromEntries(
    Object.entries(colours).map(([name, [variable, fallback]]) => [name, resolveCssColor(host, variable, fallback)]),
  ),
  // Uses the font of the surrounding element.
  fontFamily: 'inherit',
})

/** Returns the CSS variables for the document of a diagram's frame. */
export function getSandboxCssVariables(host: HTMLElement | null): string {
  const style = host && getComputedStyle(host)
  const variables = Object.values(colours).map(
    ([variable]) => `${variable}: ${style?.getPropertyValue(variable).trim() || 'initial'}`,
  )
  const schemes = style?.colorScheme.split(' ') ?? []
  const scheme = schemes.includes('dark') && !schemes.includes('light') ? 'dark' : 'light'
  return [...variables, `color-scheme: ${scheme}`].join('; ')
}

/** Exported images get the same background as in the page. */
export const getExportStyle = (host: HTMLElement | null): { background: string; fontFamily: string } => ({
  background: resolveCssColor(host, '--surface', 'rgb(255, 255, 255)'),
  fontFamily: DIAGRAM_FONT,
})
