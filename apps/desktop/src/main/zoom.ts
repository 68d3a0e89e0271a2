import type { WebContents } from 'electron'

export const ZOOM_STEP = 0.5
export const ZOOM_MIN = -3
export const ZOOM_MAX = 4.5

export type ZoomablePage = Pick<WebContents, 'getZoomLevel' | 'setZoomLevel'>

export const zoomIn = (page: ZoomablePage): void =>
  page.setZoomLevel(Math.min(page.getZoomLevel() + ZOOM_STEP, ZOOM_MAX))
export const zoomOut = (page: ZoomablePage): void =>
  page.setZoomLevel(Math.max(page.getZoomLevel() - ZOOM_STEP, ZOOM_MIN))
export const resetZoom = (page: ZoomablePage): void => page.setZoomLevel(0)
