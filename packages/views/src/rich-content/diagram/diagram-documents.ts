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

/** For a frame whose size changes when zooming. Removes the SVG's maximum width, which would limit it to its natural size. */
export const buildSandboxedMermaidDocument = (svg: string, host: HTMLElement | null): string =>
  documentWith(svg, host, 'width: 100%; height: 100%; max-width: none !important')

/** Builds the document for the full-screen viewer, which zooms the frame with a CSS transform. */
export const buildViewerMermaidDocument = (
  svg: string,
  host: HTMLElement | null,
  { width, height }: DiagramLayout,
): string => documentWith(svg, host, `width: ${width}px; height: ${height}px; max-width: none`)
