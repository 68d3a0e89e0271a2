import '@quorvel/ui/styles.css'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { frame } from '../testing/frames.ts'
import { WindowedStack } from './windowed-stack.tsx'

const HEIGHT = 400
const all = Array.from({ length: 1000 }, (_, index) => `${index}`)

/** Several stacks side by side in one scroller. All estimated heights are wrong, and differently in each stack. */
function Stacks({ stacks, keys }: { stacks: number; keys: string[] }) {
  const [heights] = useState(() => Array.from({ length: stacks }, () => new Map<string, number>()))
  return (
    <div
      data-tab-scroll-root
      className="flex items-start overflow-auto [overflow-anchor:none]"
      style={{ height: HEIGHT }}
    >
      {Array.from({ length: stacks }, (_, stack) => (
        <section key={stack} style={{ width: 200 }}>
          <WindowedStack
            keys={keys}
            heights={heights[stack]!}
            estimate={() => 50}
            margin={100}
            isOneOfSeveral={stacks > 1}
          >
            {(index, heightAtRush) => (
              <p
                data-rushing={heightAtRush}
                style={{ height: heightAtRush ?? 30 + ((Number(keys[index]) * (stack + 7)) % 60) }}
              >
                {keys[index]}
              </p>
            )}
          </WindowedStack>
        </section>
      ))}
    </div>
  )
}

async function show(stacks: number) {
  await page.viewport(800, 600)
  const { rerender } = await render(<Stacks stacks={stacks} keys={all} />)
  const change = (keys: string[]) => rerender(<Stacks stacks={stacks} keys={keys} />)
  return { scroller: document.querySelector('[data-tab-scroll-root]')!, change }
}

const drawn = () => [...document.querySelectorAll('p')]
const itemAt = (x: number, y: number) => document.elementFromPoint(x, y)?.closest('p')
const topOf = (item: Element) => item.getBoundingClientRect().top
const hasMargin = () => topOf(drawn()[0]!) <= -100

it.each([1, 2])('moves nothing in sight while items of unknown height come in above it: %i', async (stacks) => {
  const { scroller } = await show(stacks)
  scroller.scrollTop = 2000
  await expect.poll(() => itemAt(100, 5) && hasMargin() && drawn().length < 20 * stacks).toBe(true)
  for (let step = 0; step < 8; step += 1) {
    const items = Array.from({ length: stacks }, (_, stack) => itemAt(100 + stack * 200, 100)!)
    const tops = items.map(topOf)
    scroller.scrollTop -= 60
    await expect.poll(hasMargin, { interval: 10 }).toBe(true)
    await frame()
    expect(items.map(topOf)).toEqual(tops.map((top) => top + 60))
  }
})

it('holds still while items come and go above the sight, and follows no item that is moved', async () => {
  const { scroller, change } = await show(1)
  scroller.scrollTop = 2000
  await expect.poll(() => itemAt(100, 5) && hasMargin()).toBe(true)
  const first = () => [itemAt(100, 1)!.textContent, topOf(itemAt(100, 1)!)]
  const before = first()
  for (const keys of [all.slice(3), ['2000', '2001', ...all], all]) {
    await change(keys)
    await frame()
    expect(first()).toEqual(before)
  }
  const [at, offset] = [Number(before[0]), scroller.scrollTop]
  await change(all.toSpliced(at, 1).toSpliced(at + 3, 0, `${at}`))
  await frame()
  expect(scroller.scrollTop).toBe(offset)
})

it('leaves no gap under a dragged scroll bar, and draws its items whole once that rests', async () => {
  const { scroller } = await show(1)
  const isFastScroll = () => drawn().some((item) => item.hasAttribute('data-rushing'))
  const jump = async () => {
    scroller.scrollTop = scroller.scrollTop > 20_000 ? 10_000 : 30_000
    await frame()
    await frame()
    if (!itemAt(100, 2) || !itemAt(100, HEIGHT - 20)) throw new Error('Something in sight is not drawn')
  }
  do await jump()
  while (!isFastScroll())
  await jump()
  await expect.poll(isFastScroll).toBe(false)
  expect(drawn().length).toBeLessThan(20)
})
