/*
 * Checks that a list returns to the top when the filter's content changes, and keeps its position
 * on any other render.
 */
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { useTopAfterChange } from './use-top-after-change.ts'

function Page({ labels }: { labels: string[] }) {
  const lists = useTopAfterChange({ labels })
  return (
    <div ref={lists}>
      <div data-tab-scroll-root="list" style={{ height: 100, overflow: 'auto' }}>
        <div style={{ height: 900 }} />
      </div>
    </div>
  )
}

it('shows the first matches of another filter, and otherwise leaves the list where it is', async () => {
  const screen = await render(<Page labels={['bug']} />)
  const list = screen.container.querySelector('[data-tab-scroll-root]')!
  list.scrollTop = 300
  // A new array with equal content: comparing by identity would reset the position here, comparing
  // by value leaves it at 300.
  await screen.rerender(<Page labels={['bug']} />)
  expect(list.scrollTop).toBe(300)
  await screen.rerender(<Page labels={['bug', 'sync']} />)
  expect(list.scrollTop).toBe(0)
})
