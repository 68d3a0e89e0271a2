import { afterEach, expect, it } from 'vitest'
import { followLiveEnd } from './follow-live-end.ts'
import { createLiveEndFollow } from './live-end-follow.ts'

const scroller = document.createElement('div')
afterEach(() => scroller.remove())

it('follows again once the scrollbar has been dragged back to the live end', async () => {
  scroller.style.cssText = 'height: 200px; overflow-y: auto'
  scroller.innerHTML = '<div style="height: 4000px"></div>'
  document.body.append(scroller)
  const follow = createLiveEndFollow()
  follow.setActive(true)
  const stop = followLiveEnd(scroller, follow, {
    edge: 'top',
    distance: () => scroller.scrollTop,
    pin: () => scroller.scrollTo(0, 0),
  })
  const dragTo = async (top: number) => {
    scroller.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'mouse' }))
    const scrolled = new Promise((resolve) => scroller.addEventListener('scroll', resolve, { once: true }))
    scroller.scrollTop = top
    await scrolled
    window.dispatchEvent(new PointerEvent('pointerup'))
  }
  await dragTo(900)
  expect(follow.isFollowing()).toBe(false)
  await dragTo(0)
  expect(follow.isFollowing()).toBe(true)
  stop()
})
