/*
 * Checks in a real browser that `IssueSidebarStack` keeps its height after a click until the
 * pointer leaves it.
 */
import { useState } from 'react'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { IssueSidebarCollapsible, IssueSidebarStack } from './issue-sidebar-frame.tsx'

/**
 * The content is at least 500 pixels high in a panel of 300, so it scrolls, and closing the last
 * section would shorten it.
 */
function Panel() {
  const [isOpen, setOpen] = useState(true)
  return (
    <>
      <p>Beside the panel</p>
      <div data-testid="panel" style={{ height: 300, overflow: 'auto' }}>
        <IssueSidebarStack>
          <div style={{ height: 400 }} />
          <div>
            <button aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
              Wakeups
            </button>
            <IssueSidebarCollapsible open={isOpen}>
              <div style={{ height: 100 }} />
            </IssueSidebarCollapsible>
          </div>
        </IssueSidebarStack>
      </div>
    </>
  )
}

it('closing a section at the end leaves it under the pointer, so that the next press opens it again', async () => {
  await render(<Panel />)
  const panel = page.getByTestId('panel').element()
  // Beyond the end, so the browser clamps it. The next line reads the real maximum.
  panel.scrollTop = 1000
  const before = panel.scrollTop
  const header = page.getByRole('button', { name: 'Wakeups' })
  await header.click()
  // Waits for the content's removal, as the scroll position proves nothing before that.
  await expect.poll(() => panel.querySelector('[data-slot=collapsible-content]')).toBeNull()
  expect(panel.scrollTop).toBe(before)
  await page.getByText('Beside the panel').hover()
  await expect.poll(() => panel.scrollTop).toBeLessThan(before)
})
