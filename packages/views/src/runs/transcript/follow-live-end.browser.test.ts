/*
 * Runs `followLiveEnd` with a follow controller in a browser, so that scroll and resize events
 * come from actual layout. The live end is the top, which makes `scrollTop` the distance. Each
 * test scrolls, waits for the event and then reads the controller.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { followLiveEnd } from './follow-live-end.ts'
import { createLiveEndFollow, type LiveEndFollow } from './live-end-follow.ts'

const scroller = document.createElement('div')
let follow: LiveEndFollow
let stop: () => void
beforeEach(async () => {
  scroller.style.cssText = 'height: 200px; overflow-y: auto'
  scroller.innerHTML = '<div style="height: 4000px"></div>'
  document.body.append(scroller)
  follow = createLiveEndFollow()
  follow.setActive(true)
  stop = followLiveEnd(scroller, follow, {
    edge: 'top',
    distance: () => scroller.scrollTop,
    pin: () => scroller.scrollTo(0, 0),
  })
  // A `ResizeObserver` also reports the sizes when it starts.
  await new Promise((resolve) => new ResizeObserver(resolve).observe(scroller))
})
afterEach(() => {
  stop()
  scroller.remove()
})

/**
 * Listens before it moves, because the event comes later. `top` must differ from the current
 * offset, or no event fires and the promise never settles.
 */
const scrollTo = async (top: number) => {
  const scrolled = new Promise((resolve) => scroller.addEventListener('scroll', resolve, { once: true }))
  scroller.scrollTop = top
  await scrolled
}

it('follows again once the scrollbar has been dragged back to the live end', async () => {
  const dragTo = async (top: number) => {
    scroller.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'mouse' }))
    await scrollTo(top)
    window.dispatchEvent(new PointerEvent('pointerup'))
  }
  await dragTo(900)
  expect(follow.isFollowing()).toBe(false)
  await dragTo(0)
  expect(follow.isFollowing()).toBe(true)
})

it('lets the reader scroll away without an event that announces it, as with the wheel over a framed page', async () => {
  // 60 is under the release distance of 120, so following goes on, yet nothing pulls the view
  // back.
  await scrollTo(60)
  expect([scroller.scrollTop, follow.isFollowing()]).toEqual([60, true])
  await scrollTo(300)
  expect([scroller.scrollTop, follow.isFollowing()]).toEqual([300, false])
  await scrollTo(0)
  expect(follow.isFollowing()).toBe(true)

  // The taller content changes the measured size, so this jump to 300 counts as movement by
  // content and is pinned back to 0.
  scroller.firstElementChild!.setAttribute('style', 'height: 4300px')
  await scrollTo(300)
  expect([scroller.scrollTop, follow.isFollowing()]).toEqual([0, true])
})
