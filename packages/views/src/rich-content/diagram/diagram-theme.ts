/**
 * One font for measuring, showing and exporting diagrams. Labels are measured in the page and shown in a frame, which can't load the
 * application's own font. These have the same widths on every system.
 */
export const DIAGRAM_FONT = "'Helvetica Neue', Helvetica, Arial, 'Liberation Sans', sans-serif"

const colours = {
  primaryColor: ['--muted', 'rgb(245, 245, 245)'],
  primaryBorderColor: ['--primary', 'rgb(59, 130, 246)'],
  primaryTextColor: ['--foreground', 'rgb(17, 24, 39)'],
  lineColor: ['--muted-foreground', 'rgb(107, 114, 128)'],
} as const

/** The diagram renderer computes with colours, and reads only the classic notation. */
function toLegacyColor(color: string, fallback: string, ownerDocument: Document): string {
  const canvas = ownerDocument.createElement('canvas')
  canvas.width = 1
  canvas.height = 1
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return fallback
  // What the canvas can't read leaves the black.
  context.fillStyle = '#000'
  context.fillStyle = color || fallback
  context.fillRect(0, 0, 1, 1)
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data
  return `rgb(${red}, ${green}, ${blue})`
}

/** A variable of the page's theme, as it applies where `host` stands. */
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
  // Of whatever the diagram is drawn in.
  fontFamily: 'inherit',
})

/** Declarations for the document of a diagram's frame. */
export function getSandboxCssVariables(host: HTMLElement | null): string {
  const style = host && getComputedStyle(host)
  const variables = Object.values(colours).map(
    ([variable]) => `${variable}: ${style?.getPropertyValue(variable).trim() || 'initial'}`,
  )
  const schemes = style?.colorScheme.split(' ') ?? []
  const scheme = schemes.includes('dark') && !schemes.includes('light') ? 'dark' : 'light'
  return [...variables, `color-scheme: ${scheme}`].join('; ')
}

/** An exported image lies on the ground that the diagram has in the page. */
export const getExportStyle = (host: HTMLElement | null): { background: string; fontFamily: string } => ({
  background: resolveCssColor(host, '--surface', 'rgb(255, 255, 255)'),
  fontFamily: DIAGRAM_FONT,
})
