import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { isPositive, readCachedSize, writeCachedSize } from '../blocks/block-size-cache.ts'

export interface DiagramLayout {
  /** The natural size in whole pixels. */
  width: number
  height: number
  /** The height at which the diagram last fitted into its column. */
  previewHeight?: number | undefined
}

const MERMAID_LAYOUT_CACHE_PREFIX = 'quorvel_diagram_layout:'
export const FALLBACK_LAYOUT: DiagramLayout = { width: 640, height: 360 }
/** Chosen so that a diagram with its padding stays below the height at which blocks collapse. */
export const MERMAID_PREVIEW_MAX_HEIGHT_PX = 440
export const DIAGRAM_PADDING_Y_PX = 32

const VIEW_BOX = /\bviewBox\s*=\s*["']\s*[\d.-]+\s+[\d.-]+\s+([\d.-]+)\s+([\d.-]+)\s*["']/i

export function getMermaidLayout(svg: string): DiagramLayout | undefined {
  const [width = 0, height = 0] = VIEW_BOX.exec(svg)?.slice(1).map(Number) ?? []
  return width > 0 && height > 0 ? { width: Math.ceil(width), height: Math.ceil(height) } : undefined
}

export const previewHeightOf = ({ height, previewHeight }: DiagramLayout): number =>
  Math.min(previewHeight ?? height, MERMAID_PREVIEW_MAX_HEIGHT_PX)

/** Returns the size that the diagram had when it was last rendered in this window. */
export function readCachedLayout(chart: string): DiagramLayout | undefined {
  const stored = readCachedSize(MERMAID_LAYOUT_CACHE_PREFIX, chart)
  if (!isRecord(stored)) return undefined
  const { width, height, previewHeight } = stored
  if (!isPositive(width) || !isPositive(height)) return undefined
  return { width, height, ...(isPositive(previewHeight) && { previewHeight }) }
}

export function writeCachedLayout(chart: string, layout: DiagramLayout | undefined): void {
  if (layout) writeCachedSize(MERMAID_LAYOUT_CACHE_PREFIX, chart, layout)
}
