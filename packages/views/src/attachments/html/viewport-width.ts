import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript } from '../../rich-content/blocks/frame-script.ts'
import type { PixelSize } from '../zoom/zoom-transform.ts'

/** Widths of typical devices, at which the user can preview a page. */
export const VIEWPORT_WIDTHS = { desktop: 1280, tablet: 768, phone: 390 } as const
export type HtmlViewport = 'fill' | keyof typeof VIEWPORT_WIDTHS

/** The key that marks messages about a document's width. Its value is always 1. */
const HTML_PREVIEW_WIDTH_KEY = '__quorvelHtmlWidth'
export const MEASURE_WIDTH = { [HTML_PREVIEW_WIDTH_KEY]: 1, type: 'measure' }
const MAX_WIDTH = 20_000
/** Wider documents aren't scaled to fit, because their text would be unreadable. They scroll horizontally instead. */
const FIT_MAX_WIDTH = 2000

export interface WidthReport {
  /** A random id that changes each time the document is loaded. */
  doc: string
  /** The current width of the document's viewport. */
  viewport: number
  /** The width that the content needs to fit without scrolling. */
  needed: number
}

const isWidth = (value: unknown): value is number => typeof value === 'number' && value > 0 && value <= MAX_WIDTH
/** Whether two widths are equal. The tolerance is needed because a scaled frame can be a pixel wider or narrower. */
const near = (one: number, other: number) => Math.abs(one - other) <= 2

export function readHtmlPreviewWidthMessage(data: unknown): WidthReport | undefined {
  const { type, doc, viewport, needed } = readMarked(data, HTML_PREVIEW_WIDTH_KEY, 1) ?? {}
  const isNamed = typeof doc === 'string' && doc.length > 0 && doc.length <= 32
  return type === 'width' && isNamed && isWidth(viewport) && isWidth(needed) ? { doc, viewport, needed } : undefined
}

/** An attempt to lay out a document with a larger width, because it doesn't fit into the available space. */
export interface FitAttempt {
  doc: string
  /** The available width when the attempt was started. */
  stage: number
  width: number
  /** True if the document doesn't fit into the larger width either. */
  failed: boolean
}

/**
 * Starts or evaluates an attempt after a document has reported its width. Reports for an earlier layout are ignored.
 */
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

/**
 * Returns the size and scale with which a page of the given width fits into the available space. Pages are never
 * enlarged.
 */
export function fitViewport(area: PixelSize, width: number): PixelSize & { scale: number } {
  const scale = Math.min(1, area.width / width)
  return { width, height: Math.round(area.height / scale), scale }
}

/** This function runs inside the document. */
function reportWidths(): void {
  const doc = Math.random().toString(36).slice(2, 12)
  const report = () => {
    const { scrollWidth = 0, clientWidth = 0 } = document.scrollingElement ?? {}
    const needed = innerWidth + scrollWidth - clientWidth
    reportToApplication({ __quorvelHtmlWidth: 1, type: 'width', doc, viewport: innerWidth, needed })
  }
  addEventListener('message', ({ source, data }) => {
    if (source === parent && data?.['__quorvelHtmlWidth'] === 1 && data.type === 'measure') report()
  })
  addEventListener('resize', report)
  addEventListener('load', report)
}

export const withWidthBridge = (html: string): string => html + frameScript(reportWidths)
