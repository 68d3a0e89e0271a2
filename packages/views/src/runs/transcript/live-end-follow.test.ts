/*
 * Feeds the follow controller inputs and distances by hand, without a DOM. A fake clock decides
 * whether an input is still recent enough to explain a movement. `onScroll` returns true when the
 * view must go back to the live end, so most checks pair that result with `isFollowing`.
 */
import { beforeEach, expect, it } from 'vitest'
import { createLiveEndFollow, MOTION_SETTLE_WINDOW_MS, type LiveEndFollow } from './live-end-follow.ts'

let time = 0
let follow: LiveEndFollow

beforeEach(() => {
  time = 10_000
  follow = createLiveEndFollow(() => time)
  follow.setActive(true)
})

/**
 * Drops the unused input and moves the clock 1 ms past the settle window, so that the next
 * movement can't continue the last one.
 */
const later = () => {
  follow.endInputFrame()
  time += MOTION_SETTLE_WINDOW_MS + 1
}
/** The scroll events are one frame apart. */
const scroll = (...distances: number[]) =>
  distances.map((distance) => {
    time += 16
    return follow.onScroll(distance)
  })

it('does nothing until it is switched on', () => {
  follow.setActive(false)
  follow.disengage()
  expect([follow.isFollowing(), follow.onScroll(500), follow.onResize(500)]).toEqual([false, false, false])
  follow.setActive(true)
  expect(follow.isFollowing()).toBe(true)
})

it('keeps to the live end while content grows, but not under a held button', () => {
  expect(follow.onResize(300)).toBe(true)
  follow.pointerDown(false)
  expect(scroll(300)).toEqual([false])
  follow.pointerUp()
  expect(scroll(400)).toEqual([true])
})

it('lets go once the reader has scrolled away far enough, however slowly', () => {
  follow.input(100)
  expect([scroll(100), follow.isFollowing()]).toEqual([[false], true])
  later()
  // Neither step of 100 exceeds the release distance of 120 alone, but the distance taken adds up
  // to 200 across the pause.
  follow.input(100)
  expect([scroll(200), follow.isFollowing()]).toEqual([[false], false])
  expect(follow.onResize(900)).toBe(false)
})

it('knows one notch of a wheel again in the frames of a smooth scroll', () => {
  follow.input(300)
  expect(scroll(60, 120)).toEqual([false, false])
  follow.endInputFrame()
  expect(follow.isFollowing()).toBe(true)
  // The input budget is gone by now, so these frames are explained by what the motion carried
  // over. The step to 180 is the first above 120.
  expect(scroll(180, 240, 300)).toEqual([false, false, false])
  expect(follow.isFollowing()).toBe(false)
})

// An input of 50 explains 50 of the 250 pixels. The other 200 exceed the rounding slack of 3, so
// the whole movement is pinned.
it.each([
  { what: 'more movement than input', input: 50, wait: false, distance: 250 },
  { what: 'movement long after input', input: 200, wait: true, distance: 150 },
])('takes $what for growing content', ({ input, wait, distance }) => {
  follow.input(input)
  if (wait) later()
  expect([scroll(distance), follow.isFollowing()]).toEqual([[true], true])
})

it('follows again when the reader or the content brings the view back', () => {
  const leave = () => {
    follow.input(400)
    scroll(400)
    later()
  }
  leave()
  follow.input(-400)
  expect([scroll(200, 0), follow.isFollowing()]).toEqual([[false, false], true])
  leave()
  expect(follow.isFollowing()).toBe(false)
  follow.onAtEdgeChange(true)
  expect(follow.isFollowing()).toBe(true)
})

it('never fights a dragged scroll bar, and lets go when it is taken away', () => {
  follow.pointerDown(true)
  expect([scroll(100), follow.isFollowing()]).toEqual([[false], true])
  expect([scroll(130), follow.isFollowing()]).toEqual([[false], false])
})

it('takes all movement under a finger for the reader’s', () => {
  follow.touchStart()
  // Without the finger, an input of 20 couldn't explain a movement of 60.
  follow.input(20)
  expect(scroll(60, 130)).toEqual([false, false])
  follow.touchEnd()
  expect(follow.isFollowing()).toBe(false)
})
