/*
 * Runs the zoom hooks in a real browser, because their results depend on measured elements. Each
 * test renders a small host component, sends real or simulated input, and reads the outcome from
 * the DOM. Expectations after a change are mostly polled, since React may render later than the
 * event.
 */
import '@quorvel/ui/styles.css'
import { useRef } from 'react'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { useDragToScroll } from './use-drag-to-scroll.ts'
import { useInlineZoom } from './use-inline-zoom.ts'
import { useZoomCanvas } from './use-zoom-canvas.ts'
import { ZoomCanvas } from './zoom-canvas.tsx'
import type { PixelSize } from './zoom-transform.ts'

/**
 * The default content is a new object at each render, which must not fit the content again,
 * because the hook compares only width and height.
 */
function Canvas({ width = 400, content = { width: 800, height: 400 } }: { width?: number; content?: PixelSize }) {
  const canvas = useZoomCanvas({ content, horizontalArrowPan: false })
  return (
    <div style={{ width, height: 400, position: 'fixed', top: 0, left: 0 }}>
      {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- the canvas's own property */}
      <ZoomCanvas canvas={canvas} content={content} label="Canvas" autoFocus>
        <output>{canvas.zoomPercent}</output>
      </ZoomCanvas>
    </div>
  )
}

const surface = () => page.getByRole('application').element() as HTMLElement
/** Returns the content's position and its scale in percent. */
const view = () => {
  // Reads the inline style, which has the final value at once, whereas the computed style would
  // pass through the values of a transition.
  const { a, e, f } = new DOMMatrix((surface().firstElementChild as HTMLElement).style.transform)
  return [Math.round(e), Math.round(f), Math.round(a * 100)]
}
const pointer = (type: string, pointerId: number, clientX: number, clientY: number, more = {}) =>
  surface().dispatchEvent(
    new PointerEvent(type, { pointerId, clientX, clientY, bubbles: true, pointerType: 'touch', ...more }),
  )
/** The browser can't capture simulated pointers, so the functions for that are replaced. */
const allowCapture = () => Object.assign(surface(), { setPointerCapture: () => {}, releasePointerCapture: () => {} })

it('is fitted, follows its place, and starts over with other content', async () => {
  const { rerender } = await render(<Canvas />)
  await expect.poll(view).toEqual([0, 100, 50])
  await rerender(<Canvas width={200} />)
  // 200 / 800 gives scale 0.25, so the content is 100 px high and starts at (400 - 100) / 2 = 150.
  await expect.poll(view).toEqual([0, 150, 25])
  await rerender(<Canvas width={200} content={{ width: 100, height: 100 }} />)
  await expect.poll(view).toEqual([50, 150, 100])
})

it('zooms by wheel, keys and double-click', async () => {
  await render(<Canvas />)
  expect(surface().dataset).toHaveProperty('autofocused')
  // Zooming by 1.25 about the center (200, 200) moves the offset from (0, 100) to (-50, 75), and
  // the down arrow subtracts 48 from 75. The left arrow changes nothing, because
  // `horizontalArrowPan` is false.
  await userEvent.keyboard('{+}{ArrowDown}{ArrowLeft}')
  await expect.poll(view).toEqual([-50, 27, 63])
  await userEvent.keyboard('0')
  await expect.poll(view).toEqual([0, 100, 50])
  // The pointer is exactly on the content's top left corner, so the offset must stay the same
  // while the scale grows. Without `cancelable`, `defaultPrevented` could not become true.
  const wheel = new WheelEvent('wheel', { deltaY: -100, clientX: 0, clientY: 100, cancelable: true })
  surface().dispatchEvent(wheel)
  expect(wheel.defaultPrevented).toBe(true)
  await expect.poll(() => view()[2]).toBeGreaterThan(55)
  expect(view().slice(0, 2)).toEqual([0, 100])
  // The wheel has left the fitted scale, so the first double-click fits the content, and only the
  // second zooms in to 100%.
  await page.getByRole('application').dblClick()
  await expect.poll(view).toEqual([0, 100, 50])
  await page.getByRole('application').dblClick()
  await expect.poll(() => view()[2]).toBe(100)
})

it('is dragged by one pointer and zoomed by two, without a jump between', async () => {
  await render(<Canvas />)
  await expect.poll(view).toEqual([0, 100, 50])
  allowCapture()
  // A press of the right button isn't recorded, so the move after it must not drag.
  pointer('pointerdown', 9, 100, 100, { pointerType: 'mouse', button: 2 })
  pointer('pointermove', 9, 300, 300, { pointerType: 'mouse' })
  expect(view()).toEqual([0, 100, 50])
  pointer('pointerdown', 1, 100, 200)
  pointer('pointermove', 1, 110, 220)
  await expect.poll(view).toEqual([10, 120, 50])
  // The second pointer lands 100 px from the first and moves to 200 px, which doubles the scale
  // from 0.5 to 1.
  pointer('pointerdown', 2, 210, 220)
  pointer('pointermove', 2, 310, 220)
  await expect.poll(() => view()[2]).toBe(100)
  const zoomed = view()
  // The remaining pointer starts a new drag from its last position (310, 220), so a move by one
  // pixel shifts the content by one pixel and no more.
  pointer('pointerup', 1, 110, 220)
  pointer('pointermove', 2, 311, 221)
  await expect.poll(view).toEqual([zoomed[0]! + 1, zoomed[1]! + 1, 100])
})

function Inline({ onTap }: { onTap: () => void }) {
  const box = useRef<HTMLDivElement>(null)
  const zoom = useInlineZoom({ content: { width: 600, height: 300 }, maxHeight: 400, scrollRef: box })
  return (
    <>
      <button onClick={zoom.zoomIn}>in</button>
      <button onClick={zoom.zoomOut}>out</button>
      <div ref={box} data-testid="box" {...useDragToScroll({ onTap })} style={{ width: 300, overflow: 'auto' }}>
        <div style={{ ...zoom.size, margin: '0 auto' }}>{zoom.zoomPercent}</div>
      </div>
    </>
  )
}

it('zooms within a text about the middle of what is seen, and is dragged or tapped', async () => {
  const onTap = vi.fn<() => void>()
  await render(<Inline onTap={onTap} />)
  const box = page.getByTestId('box').element() as HTMLElement
  await expect.poll(() => box.textContent).toBe('50')
  await page.getByRole('button', { name: 'in' }).click()
  await page.getByRole('button', { name: 'in' }).click()
  // Two steps of 1.25 from 50% give 78.1%.
  await expect.poll(() => box.textContent).toBe('78')
  // Half of the box's 300 px added to the scroll position is the middle of what is seen, here as a
  // percentage of the whole width.
  const middle = () => Math.round(((box.scrollLeft + 150) / box.scrollWidth) * 100)
  expect(middle()).toBe(50)

  box.setPointerCapture = () => {}
  const press = (type: string, clientX: number) =>
    box.dispatchEvent(
      new PointerEvent(type, { pointerId: 1, clientX, clientY: 0, bubbles: true, pointerType: 'mouse' }),
    )
  const from = box.scrollLeft
  press('pointerdown', 100)
  press('pointermove', 70)
  press('pointerup', 70)
  // Dragging 30 px to the left scrolls 30 px to the right, and must not count as a tap.
  expect([box.scrollLeft, onTap.mock.calls.length]).toEqual([from + 30, 0])
  press('pointerdown', 100)
  // A movement of 3 px is still a tap.
  press('pointermove', 103)
  press('pointerup', 103)
  expect(onTap).toHaveBeenCalledOnce()
  for (let step = 0; step < 2; step += 1) await page.getByRole('button', { name: 'out' }).click()
  await expect.poll(() => box.textContent).toBe('50')
})
