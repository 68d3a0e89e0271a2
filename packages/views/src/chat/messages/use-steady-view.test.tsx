/*
 * Checks in a real browser that `useSteadyView` accepts a shift that happened during scrolling,
 * and doesn't undo it when a later message grows the list.
 */
import { useState } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { frame } from '../../testing/frames.ts'
import { useSteadyView } from './use-steady-view.ts'

/**
 * Defined outside the component, because a new function on each render would restart the hook's
 * effect.
 */
const isFollowing = () => false

function Messages() {
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  useSteadyView(scroller, isFollowing, 0)
  return (
    <div ref={setScroller} style={{ height: 300, overflow: 'auto', overflowAnchor: 'none' }}>
      <div>
        {Array.from({ length: 20 }, (_, index) => (
          <div key={index} data-qv="chat-message" style={{ height: 100 }} />
        ))}
      </div>
    </div>
  )
}

it('a new message does not take the reader back to where they were before a row above has grown during scrolling', async () => {
  const { container } = await render(<Messages />)
  const scroller = container.firstElementChild!
  const [first, ...others] = scroller.querySelectorAll<HTMLElement>('[data-qv=chat-message]')
  const shown = others[9]!
  const rest = async () => {
    for (let turn = 0; turn < 10; turn += 1) await frame()
    return shown.getBoundingClientRect().top
  }
  await rest()
  scroller.addEventListener('scroll', () => (first!.style.height = '200px'), { once: true })
  scroller.scrollTop = 1000
  const top = await rest()
  // The row starts at 1000 px, so scrolling by 1000 puts it at the edge, and the first row's
  // growth from 100 to 200 pushes it 100 below.
  expect(top).toBe(100 + scroller.getBoundingClientRect().top)
  others.at(-1)!.style.height = '200px'
  expect(await rest()).toBe(top)
})
