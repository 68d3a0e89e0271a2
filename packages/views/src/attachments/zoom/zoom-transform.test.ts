/*
 * Checks the geometry of zooming with plain numbers, without an element or React. The cases share
 * one wide content and a square viewport, in which the fitted content fills the width and is
 * centered vertically.
 */
import { expect, it } from 'vitest'
import {
  clampTransform,
  computeFitTransform,
  panBy,
  resizeTransform,
  wheelZoomFactor,
  zoomByAtCenter,
  zoomToAt,
} from './zoom-transform.ts'

const content = { width: 1000, height: 500 }
const viewport = { width: 500, height: 500 }
const fitted = { scale: 0.5, x: 0, y: 125 }

it('fits content into view, but makes none larger than it is', () => {
  expect(computeFitTransform(content, viewport)).toEqual(fitted)
  expect(computeFitTransform({ width: 100, height: 50 }, viewport)).toEqual({ scale: 1, x: 200, y: 225 })
})

it('keeps the point under the pointer when zooming', () => {
  const anchor = { x: 100, y: 200 }
  const next = zoomToAt(fitted, 1, anchor, content, viewport)
  // Converts the anchor back to content coordinates. Before, that is (100 - 0) / 0.5 = 200 and
  // (200 - 125) / 0.5 = 150. Afterwards the offset is (-100, 50) at scale 1, which gives the same
  // point.
  const pointUnder = ({ x, y, scale }: typeof next) => [(anchor.x - x) / scale, (anchor.y - y) / scale]
  expect(pointUnder(next)).toEqual(pointUnder(fitted))
  expect(zoomToAt(fitted, 99, anchor, content, viewport).scale).toBe(4)
  expect(zoomByAtCenter({ ...fitted, scale: 4 }, 2, content, viewport).scale).toBe(4)
})

it('never loses the content out of sight', () => {
  expect(panBy(fitted, -9999, 9999, content, viewport)).toEqual({ scale: 0.5, x: 48 - 500, y: 500 - 48 })
  // Smaller than the 48 px that must stay visible, so it has to remain in view completely, with
  // offsets from 0 to 480.
  const small = { width: 20, height: 20 }
  expect(clampTransform({ scale: 1, x: -50, y: 900 }, small, viewport)).toEqual({ scale: 1, x: 0, y: 480 })
  const nothing = { width: 0, height: 9 }
  expect(clampTransform({ scale: 9, x: 7, y: 7 }, nothing, viewport)).toEqual({ scale: 9, x: 7, y: 7 })
})

it('stays fitted in a viewport that changes, unless somebody has moved the content', () => {
  const narrow = { width: 250, height: 500 }
  expect(resizeTransform(fitted, content, viewport, narrow)).toEqual(computeFitTransform(content, narrow))
  const moved = { scale: 1, x: 20, y: 20 }
  expect(resizeTransform(moved, content, viewport, narrow)).toEqual(moved)
})

it.each([
  ['a notch of a wheel', 100, 0],
  ['lines', 6, 1],
  ['a page', 1, 2],
])('zooms out by %s, and back by the same', (_, delta, mode) => {
  // The deltas become 100, 96 and 400 px, and the last is limited to 150, so the factors are about
  // 0.80, 0.81 and 0.72.
  const factor = wheelZoomFactor(delta, mode)
  expect(factor).toBeLessThan(0.9)
  expect(factor).toBeGreaterThan(0.6)
  expect(factor * wheelZoomFactor(-delta, mode)).toBeCloseTo(1)
})
