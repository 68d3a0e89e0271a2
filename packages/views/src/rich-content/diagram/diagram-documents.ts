import { DIAGRAM_FONT, getSandboxCssVariables } from './diagram-theme.ts'
import type { DiagramLayout } from './diagram-layout.ts'

const documentWith = (svg: string, host: HTMLElement | null, svgStyle: string) => `<!doctype html>
<html>
<head><meta charset="utf-8"><style>
:root { ${getSandboxCssVariables(host)} }
html, body { width: 100%; height: 100%; margin: 0; overflow: hidden; background: transparent; font-family: ${DIAGRAM_FONT} }
svg { display: block; ${svgStyle} }
</style></head>
<body>${svg}</body>
</html>`

/** For a frame that is resized to zoom. The renderer writes a maximum width on the drawing, which would stop it at its natural size. */
export const buildSandboxedMermaidDocument = (svg: string, host: HTMLElement | null): string =>
  documentWith(svg, host, 'width: 100%; height: 100%; max-width: none !important')

/** For a frame that is zoomed by a transform around it. */
export const buildViewerMermaidDocument = (
  svg: string,
  host: HTMLElement | null,
  { width, height }: DiagramLayout,
): string => documentWith(svg, host, `width: ${width}px; height: ${height}px; max-width: none`)
