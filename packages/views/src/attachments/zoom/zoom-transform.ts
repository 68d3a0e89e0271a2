import { clamp } from '@quorvel/core/lib/clamp.ts'

/** A size in CSS pixels, which can be fractions. */
export interface PixelSize {
  width: number
  height: number
}

export interface Point {
  x: number
  y: number
}

/** The position of the content's top left corner in the viewport, and its scale. A scale of 1 is the original size. */
export interface ZoomTransform extends Point {
  scale: number
}

export const EMPTY_SIZE: PixelSize = { width: 0, height: 0 }
export const IDENTITY: ZoomTransform = { scale: 1, x: 0, y: 0 }
export const MAX_SCALE = 4
export const SCALE_TOLERANCE = 0.001
export const ZOOM_STEP = 1.25
/** The part of the content that always stays visible when the user moves it. */
const MIN_VISIBLE_PX = 48
const OFFSET_TOLERANCE = 0.5
const LEAST_ZOOM = 0.25

export const hasArea = ({ width, height }: PixelSize): boolean => width > 0 && height > 0

/** Whether two sizes are equal except for rounding errors. */
export const nearlyEqual = (one: number, other: number): boolean => Math.abs(one - other) < 0.5

export const distanceBetween = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y)
export const midpointOf = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Returns the scale at which the whole content is visible. Content is never enlarged. */
export const computeFitScale = (content: PixelSize, viewport: PixelSize): number =>
  hasArea(content) && hasArea(viewport)
    ? Math.min(1, viewport.width / content.width, viewport.height / content.height)
    : 1

export const computeMinScale = (content: PixelSize, viewport: PixelSize): number =>
  Math.min(LEAST_ZOOM, computeFitScale(content, viewport))

const clampScale = (scale: number, minimum: number) => clamp(scale, minimum, MAX_SCALE)

export const centerTransform = (content: PixelSize, viewport: PixelSize, scale: number): ZoomTransform => ({
  scale,
  x: (viewport.width - content.width * scale) / 2,
  y: (viewport.height - content.height * scale) / 2,
})

export const computeFitTransform = (content: PixelSize, viewport: PixelSize): ZoomTransform =>
  centerTransform(content, viewport, computeFitScale(content, viewport))

export function clampTransform(transform: ZoomTransform, content: PixelSize, viewport: PixelSize): ZoomTransform {
  if (!hasArea(content) || !hasArea(viewport)) return transform
  const scale = clampScale(transform.scale, computeMinScale(content, viewport))
  const place = (offset: number, length: number, room: number) => {
    const visible = Math.min(MIN_VISIBLE_PX, length)
    return clamp(offset, visible - length, room - visible)
  }
  return {
    scale,
    x: place(transform.x, content.width * scale, viewport.width),
    y: place(transform.y, content.height * scale, viewport.height),
  }
}

/** Changes the scale while the content's point under `anchor` stays at its position. */
export function zoomToAt(
  transform: ZoomTransform,
  nextScale: number,
  anchor: Point,
  content: PixelSize,
  viewport: PixelSize,
): ZoomTransform {
  const scale = clampScale(nextScale, computeMinScale(content, viewport))
  if (scale === transform.scale) return transform
  const ratio = scale / transform.scale
  const x = anchor.x - (anchor.x - transform.x) * ratio
  const y = anchor.y - (anchor.y - transform.y) * ratio
  return clampTransform({ scale, x, y }, content, viewport)
}

export const zoomByAtCenter = (
  transform: ZoomTransform,
  factor: number,
  content: PixelSize,
  viewport: PixelSize,
): ZoomTransform => {
  const center = { x: viewport.width / 2, y: viewport.height / 2 }
  return zoomToAt(transform, stepScale(transform.scale, factor), center, content, viewport)
}

export const panBy = (
  { scale, x, y }: ZoomTransform,
  dx: number,
  dy: number,
  content: PixelSize,
  viewport: PixelSize,
): ZoomTransform => clampTransform({ scale, x: x + dx, y: y + dy }, content, viewport)

const isFitted = (transform: ZoomTransform, content: PixelSize, viewport: PixelSize): boolean => {
  const fit = computeFitTransform(content, viewport)
  return (
    Math.abs(transform.scale - fit.scale) < SCALE_TOLERANCE &&
    Math.abs(transform.x - fit.x) < OFFSET_TOLERANCE &&
    Math.abs(transform.y - fit.y) < OFFSET_TOLERANCE
  )
}

/**
 * Adapts the transform to a new viewport size. Content that was fitted is fitted again, and otherwise its position and
 * scale are kept.
 */
export function resizeTransform(
  transform: ZoomTransform,
  content: PixelSize,
  previousViewport: PixelSize,
  viewport: PixelSize,
): ZoomTransform {
  const wasFitted = hasArea(content) && hasArea(previousViewport) && isFitted(transform, content, previousViewport)
  return wasFitted && hasArea(viewport)
    ? computeFitTransform(content, viewport)
    : clampTransform(transform, content, viewport)
}

export const stepScale = (scale: number, factor: number): number => scale * factor

/** The pixels for each `deltaMode` of a wheel event: pixels, lines and pages. */
const WHEEL_UNITS = [1, 16, 400]

/**
 * Returns the factor by which a wheel event changes the scale. The distance is limited, because fast wheels report
 * several steps at once.
 */
export const wheelZoomFactor = (deltaY: number, deltaMode: number): number =>
  Math.exp(-clamp(deltaY * (WHEEL_UNITS[deltaMode] ?? 1), -150, 150) / 450)
