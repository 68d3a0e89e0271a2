import { Activity } from 'react'
import { createMemoryRouter } from 'react-router'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { TabHost } from './tab-coordinator-host.tsx'

const router = createMemoryRouter([{ path: '*', element: <textarea aria-label="Page" /> }])
vi.mock('../../app-router.ts', () => ({ getAppRouter: () => router }))

it.each([
  { name: 'Page', isFocused: true },
  { name: 'Chat beside the page', isFocused: false },
])('a page that is shown again goes on in its own text: $name, $isFocused', async ({ name, isFocused }) => {
  const frame = (mode: 'visible' | 'hidden') => (
    <>
      <textarea aria-label="Chat beside the page" />
      <Activity mode={mode}>
        <TabHost tabId="1" />
      </Activity>
    </>
  )
  const { rerender } = await render(frame('visible'))
  const text = page.getByRole('textbox', { name, exact: true })
  await text.click()
  const element = text.element() as HTMLElement
  await rerender(frame('hidden'))
  element.blur()
  await rerender(frame('visible'))
  expect(document.activeElement === element).toBe(isFocused)
})
