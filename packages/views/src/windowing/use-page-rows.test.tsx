/*
 * Checks that a list inside a scrolling page updates its rows when it moves without a scroll
 * event. The padding stands in for the rows left out, keeping the list 2000 pixels high.
 */
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { usePageRows } from './use-page-rows.ts'

function Page({ heightAbove }: { heightAbove: number }) {
  const [list, setList] = useState<HTMLElement | null>(null)
  const [from, to] = usePageRows(list, 100, 20)
  return (
    <div data-tab-scroll-root="" style={{ height: 400, overflowY: 'auto' }}>
      <div>
        <div style={{ height: heightAbove }} />
        <div ref={setList} style={{ paddingTop: from * 20, paddingBottom: (100 - to) * 20 }}>
          {Array.from({ length: to - from }, (_, index) => (
            <div key={from + index} style={{ height: 20 }}>
              Row {from + index}
            </div>
          ))}
        </div>
      </div>
    </div>
  )
}

it('renders the rows that move into view when the content above the list becomes shorter', async () => {
  const { rerender } = await render(<Page heightAbove={3000} />)
  await expect.element(page.getByText('Row 0')).not.toBeInTheDocument()
  await rerender(<Page heightAbove={0} />)
  // At first the list starts 3000 pixels down in a 400 pixel scroller, giving the range 0 to 0.
  // Once it moves to the top, rows 0 to 19 fill the view.
  await expect.element(page.getByText('Row 19')).toBeInViewport()
})
