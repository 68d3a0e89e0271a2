import '@quorvel/ui/styles.css'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { WindowedRows } from './windowed-rows.tsx'

const rows = Array.from({ length: 100 }, (_, index) => ({ id: `${index}` }))

it('renders the rows that move into view because the group above them was closed', async () => {
  await render(
    <div data-tab-scroll-root="" style={{ height: 400, overflowY: 'auto' }}>
      {['Mine', 'Others'].map((group) => (
        <Collapsible key={group} defaultOpen>
          <CollapsibleTrigger>{group}</CollapsibleTrigger>
          <CollapsibleContent>
            <WindowedRows rows={rows} rowHeight={36}>
              {({ id }) => <div style={{ height: 36 }}>{`${group} ${id}`}</div>}
            </WindowedRows>
          </CollapsibleContent>
        </Collapsible>
      ))}
    </div>,
  )
  await expect.element(page.getByText('Mine 0', { exact: true })).toBeInViewport()
  await page.getByRole('button', { name: 'Mine' }).click()
  await expect.element(page.getByText('Others 0', { exact: true })).toBeInViewport()
})
