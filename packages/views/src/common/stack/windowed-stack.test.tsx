/*
 * Checks in a real browser that a windowed stack stays steady while it replaces guessed heights
 * with measured ones. `show` puts one or two stacks of 1000 items into one scroller, and the tests
 * move it in small steps or long jumps and look at what is really at given points of the screen.
 */
import '@quorvel/ui/styles.css'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { frame } from '../../testing/frames.ts'
import { WindowedStack } from './windowed-stack.tsx'

const HEIGHT = 400
const keys = Array.from({ length: 1000 }, (_, index) => `${index}`)

/** Side by side in one scroller. No item is as high as it is guessed, and each stack errs in its own way. */
async function show(stacks: number) {
  await page.viewport(800, 600)
  await render(
    <div
      data-tab-scroll-root
      className="flex items-start overflow-auto [overflow-anchor:none]"
      style={{ height: HEIGHT }}
    >
      {Array.from({ length: stacks }, (_, stack) => (
        <section key={stack} style={{ width: 200 }}>
          <WindowedStack keys={keys} heights={new Map()} estimate={() => 50} margin={100} isOneOfSeveral={stacks > 1}>
            {(index, heightAtRush) => (
              <p data-rushing={heightAtRush} style={{ height: heightAtRush ?? 30 + ((index * (stack + 7)) % 60) }}>
                {index}
              </p>
            )}
          </WindowedStack>
        </section>
      ))}
    </div>,
  )
  return document.querySelector('[data-tab-scroll-root]')!
}

const drawn = () => [...document.querySelectorAll('p')]
const itemAt = (x: number, y: number) => document.elementFromPoint(x, y)?.closest('p')
const topOf = (item: Element) => item.getBoundingClientRect().top
/**
 * True once the first drawn item starts at least the margin of 100 pixels above the top of the
 * page.
 */
const hasMargin = () => topOf(drawn()[0]!) <= -100

it.each([1, 2])('moves nothing in sight while items of unknown height come in above it: %i', async (stacks) => {
  const scroller = await show(stacks)
  scroller.scrollTop = 2000
  // Waits until the jump has settled, with the margin drawn and few items left in the page.
  await expect.poll(() => itemAt(100, 5) && hasMargin() && drawn().length < 20 * stacks).toBe(true)
  for (let step = 0; step < 8; step += 1) {
    const items = Array.from({ length: stacks }, (_, stack) => itemAt(100 + stack * 200, 100)!)
    // Item 1 of the first stack is 37 high instead of the guessed 50, so without a correction it
    // would shift what lies below it. Each step may move the items by exactly the 60 pixels
    // scrolled.
    const tops = items.map(topOf)
    scroller.scrollTop -= 60
    await expect.poll(hasMargin, { interval: 10 }).toBe(true)
    await frame()
    expect(items.map(topOf)).toEqual(tops.map((top) => top + 60))
  }
})

it('leaves no gap under a dragged scroll bar, and draws its items whole once that rests', async () => {
  const scroller = await show(1)
  const isRushing = () => drawn().some((item) => item.hasAttribute('data-rushing'))
  const jump = async () => {
    // Both targets lie far apart within the guessed total of 50,000 pixels, so no item in sight
    // before a jump is still in sight after it.
    scroller.scrollTop = scroller.scrollTop > 20_000 ? 10_000 : 30_000
    await frame()
    await frame()
    if (!itemAt(100, 2) || !itemAt(100, HEIGHT - 20)) throw new Error('Something in sight is not drawn')
  }
  // One jump need not count as a rush, so they are repeated until items are drawn with
  // `heightAtRush`.
  do await jump()
  while (!isRushing())
  await jump()
  await expect.poll(isRushing).toBe(false)
  expect(drawn().length).toBeLessThan(20)
})
