import { useState } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { dragItem } from './marks.ts'
import { middleOf, mouse, nextFrame } from './mouse.test-support.ts'
import { useSortByDrag } from './use-sort-by-drag.ts'

function Strip({ first }: { first: string[] }) {
  const [ids, setIds] = useState(first)
  const sort = useSortByDrag('horizontal', (id, over) =>
    setIds((held) => held.toSpliced(held.indexOf(id), 1).toSpliced(held.indexOf(over), 0, id)),
  )
  return (
    <div data-testid="strip" style={{ display: 'flex', gap: 10, width: 400, overflowX: 'auto' }} {...sort}>
      {ids.map((id) => (
        <a key={id} href="#followed" {...dragItem(id)} style={{ flex: 'none', width: 90, height: 40 }}>
          {id}
        </a>
      ))}
    </div>
  )
}

const item = (id: string) => document.querySelector<HTMLElement>(`[data-drag-item=${id}]`)!
const left = (id: string) => item(id).getBoundingClientRect().left
const order = () => [...document.querySelectorAll('[data-drag-item]')].map(({ textContent }) => textContent).join('')
const glided = () => Promise.all(document.getAnimations().map(({ finished }) => finished))

it('an entry moves along its list alone, the others make room, and Escape puts all back', async () => {
  await render(<Strip first={['a', 'b', 'c', 'd']} />)
  const [start, top] = [left('a'), item('a').getBoundingClientRect().top]
  const [from, to] = [middleOf(item('a')), middleOf(item('c'))]
  await mouse.press(from)
  await mouse.move(from, { x: to.x, y: to.y + 300 })
  await glided()
  expect([left('b'), left('c'), left('a'), left('d')].map((at) => Math.round(at - start))).toEqual([0, 100, 200, 300])
  expect(item('a').getBoundingClientRect().top).toBe(top)
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await mouse.release(to)
  expect(order()).toBe('abcd')
  await glided()
  expect(left('b') - start).toBeCloseTo(100)

  await mouse.press(from)
  await mouse.move(from, to)
  await mouse.release(to)
  expect(order()).toBe('bcad')
  expect(location.hash).toBe('')
})

it('a long list goes on under an entry that is held at its edge', async () => {
  const ids = Array.from('abcdefgh')
  await render(<Strip first={ids} />)
  const strip = document.querySelector('[data-testid=strip]')!
  const [from, edge] = [middleOf(item('a')), strip.getBoundingClientRect().right - 4]
  await mouse.press(from)
  await mouse.move(from, { ...from, x: edge })
  await expect.poll(() => strip.scrollLeft).toBe(strip.scrollWidth - strip.clientWidth)
  await nextFrame()
  await mouse.release({ ...from, x: edge })
  expect(order()).toBe('bcdefgha')
})
