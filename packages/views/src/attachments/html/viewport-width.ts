import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript } from '../../rich-content/blocks/frame-script.ts'
import type { PixelSize } from '../zoom/zoom-transform.ts'

/** The widths that a page can be tried at, beside that of the place it is shown in. */
export const VIEWPORT_WIDTHS = { desktop: 1280, tablet: 768, phone: 390 } as const
export type HtmlViewport = 'fill' | keyof typeof VIEWPORT_WIDTHS

/** The marker of each message about a document's width. Its value is the number 1. */
const HTML_PREVIEW_WIDTH_KEY = '__quorvelHtmlWidth'
export const MEASURE_WIDTH = { [HTML_PREVIEW_WIDTH_KEY]: 1, type: 'measure' }
const MAX_WIDTH = 20_000
/** Wider documents scroll: scaled down they could not be read. */
const FIT_MAX_WIDTH = 2000

export interface WidthReport {
  /** Another one for each time that a document loads. */
  doc: string
  /** The width that it is laid out at. */
  viewport: number
  /** The width that its content needs. */
  needed: number
}

const isWidth = (value: unknown): value is number => typeof value === 'number' && value > 0 && value <= MAX_WIDTH
/** A scaled frame can be a pixel off. */
const near = (one: number, other: number) => Math.abs(one - other) <= 2

export function readHtmlPreviewWidthMessage(data: unknown): WidthReport | undefined {
  const { type, doc, viewport, needed } = readMarked(data, HTML_PREVIEW_WIDTH_KEY, 1) ?? {}
  const isNamed = typeof doc === 'string' && doc.length > 0 && doc.length <= 32
  return type === 'width' && isNamed && isWidth(viewport) && isWidth(needed) ? { doc, viewport, needed } : undefined
}

/** A wider layout, tried for a document that doesn't fit the width of its place. */
export interface FitAttempt {
  doc: string
  /** The width of the place that it was started for. */
  stage: number
  width: number
  /** The document overflowed there as well. */
  failed: boolean
}

/** Reports can describe a layout that is gone; those neither start nor settle an attempt. */
export function nextFitAttempt(
  previous: FitAttempt | undefined,
  { doc, viewport, needed }: WidthReport,
  stage: number,
): FitAttempt | undefined {
  const current = previous?.doc === doc && previous.stage === stage ? previous : undefined
  if (!current) {
    const fits = needed <= viewport || needed > FIT_MAX_WIDTH
    return !near(viewport, stage) || fits ? undefined : { doc, stage, width: needed, failed: false }
  }
  const isSettled = current.failed || !near(viewport, current.width)
  return isSettled || needed <= viewport ? current : { ...current, failed: true }
}

/** Lays a page out at a width, and scales it down where there is less room. */
export function fitViewport(area: PixelSize, width: number): PixelSize & { scale: number } {
  const scale = Math.min(1, area.width / width)
  return { width, height: Math.round(area.height / scale), scale }
}

/** Runs within the document. */
function reportWidths(): void {
  const doc = Math.random().toString(36).slice(2, 12)
  const report = () => {
    const { scrollWidth = 0, clientWidth = 0 } = document.scrollingElement ?? {}
    const needed = innerWidth + scrollWidth - clientWidth
    parent.postMessage({ __quorvelHtmlWidth: 1, type: 'width', doc, viewport: innerWidth, needed }, '*')
  }
  addEventListener('message', ({ source, data }) => {
    if (source === parent && data?.['__quorvelHtmlWidth'] === 1 && data.type === 'measure') report()
  })
  addEventListener('resize', report)
  addEventListener('load', report)
}

export const withWidthBridge = (html: string): string => html + frameScript(reportWidths)
