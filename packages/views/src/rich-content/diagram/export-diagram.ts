/*
 * Turns a drawn SVG into files that can be used outside the page. buildExportSvg parses the
 * markup, fixes its size, font and background, and serialises it again. Its result is what
 * renderSvgToPngBlob expects, which paints it on a canvas at twice the size unless told otherwise.
 * The name of the file comes from the chart's source, not from the SVG.
 */
import type { PixelSize } from '../../attachments/zoom/zoom-transform.ts'

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg'
const PNG_PIXEL_RATIO = 2

interface ExportOptions extends PixelSize {
  background: string
  fontFamily: string
}

/** Replaces properties in the text of a `style` attribute. Elements of XML documents may have no `style` object. */
export function mergeStyleAttribute(
  existing: string | null,
  overrides: Record<string, string>,
  remove: readonly string[],
): string {
  const declarations = new Map<string, string>()
  for (const part of (existing ?? '').split(';')) {
    const colon = part.indexOf(':')
    // Without a colon the index is -1, and slice(0, -1) would turn "odd" into a property "od".
    // With 0 the name is empty and the part is skipped.
    const property = part.slice(0, Math.max(0, colon)).trim().toLowerCase()
    if (property) declarations.set(property, part.slice(colon + 1).trim())
  }
  for (const property of remove) declarations.delete(property)
  // Runs after the removal, so a property that is in both lists ends up with its new value.
  for (const [property, value] of Object.entries(overrides)) declarations.set(property, value)
  return [...declarations].map(([property, value]) => `${property}: ${value}`).join('; ')
}

interface ViewBox extends PixelSize {
  minX: number
  minY: number
}

export function readViewBox(root: Element, fallback: PixelSize): ViewBox {
  const numbers = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number.parseFloat)
  const [minX = 0, minY = 0, width = 0, height = 0] = numbers
  // A missing attribute gives a single NaN, and "0 0 0 50" has no width. Both lead to the
  // fallback, which starts at 0, 0.
  const isUsable = numbers.length === 4 && numbers.every(Number.isFinite) && width > 0 && height > 0
  return isUsable ? { minX, minY, width, height } : { minX: 0, minY: 0, ...fallback }
}

/** Returns a standalone SVG file that looks the same in other programs. Undefined if the markup isn't a valid SVG. */
export function buildExportSvg(
  svgMarkup: string,
  { background, fontFamily, width, height }: ExportOptions,
): string | undefined {
  const parsed = new DOMParser().parseFromString(svgMarkup, 'image/svg+xml')
  const root = parsed.documentElement
  // The parser doesn't throw on broken markup but returns a document with a parsererror element.
  if (parsed.querySelector('parsererror') || root.nodeName.toLowerCase() !== 'svg') return undefined
  root.setAttribute('xmlns', SVG_NAMESPACE)
  root.setAttribute('width', String(width))
  root.setAttribute('height', String(height))
  const style = { 'background-color': background, 'font-family': fontFamily }
  root.setAttribute('style', mergeStyleAttribute(root.getAttribute('style'), style, ['max-width']))
  const box = readViewBox(root, { width, height })
  const ground = parsed.createElementNS(SVG_NAMESPACE, 'rect')
  // Uses the coordinates of the view box, which needn't start at zero. With "-8 -8 200 100", a
  // rectangle at 0, 0 would leave a strip uncovered at the top and left.
  const attributes = { x: box.minX, y: box.minY, width: box.width, height: box.height, fill: background }
  for (const [name, value] of Object.entries(attributes)) ground.setAttribute(name, String(value))
  // SVG paints in document order, so the background must come first or it would cover the diagram.
  root.prepend(ground)
  return new XMLSerializer().serializeToString(root)
}

export async function renderSvgToPngBlob(
  standaloneSvg: string,
  { width, height }: PixelSize,
  pixelRatio = PNG_PIXEL_RATIO,
): Promise<Blob> {
  const image = new Image()
  // Not an object URL, because an SVG with embedded HTML from one would taint the canvas.
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(standaloneSvg)}`
  await image.decode()
  const canvas = document.createElement('canvas')
  // A canvas without any pixels can't be encoded, so each side has at least one.
  canvas.width = Math.max(1, Math.round(width * pixelRatio))
  canvas.height = Math.max(1, Math.round(height * pixelRatio))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas 2D context unavailable for PNG export')
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  if (!png) throw new Error('Failed to encode PNG')
  return png
}

/** Returns a file name from the diagram's type and its first words, such as "flowchart-order-paid". */
export function diagramFilenameStem(chart: string): string {
  // Front matter counts only at the start of the chart. A comment runs from its percent signs to
  // the end of the line.
  const text = chart.replace(/^\s*---[^]*?\n---/, '').replaceAll(/%%.*/g, '')
  const words = text.match(/[\p{L}\p{N}]+/gu) ?? []
  return words.slice(0, 4).join('-').toLowerCase().slice(0, 60) || 'diagram'
}
