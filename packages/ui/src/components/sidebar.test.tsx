import { page } from 'vitest/browser'
import { afterEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { SIDEBAR_WIDTH_STORAGE_KEY, SidebarProvider, useSidebar } from './sidebar.tsx'

function Column() {
  const { state } = useSidebar()
  return <output style={{ display: 'block', width: 'var(--sidebar-width)' }}>{state}</output>
}
const show = () =>
  render(
    <SidebarProvider>
      <Column />
    </SidebarProvider>,
  )
const column = page.getByRole('status')

afterEach(() => localStorage.removeItem(SIDEBAR_WIDTH_STORAGE_KEY))

it('starts closed in a narrow window, and opens when there is room', async () => {
  await page.viewport(900, 600)
  await show()
  await expect.element(column).toHaveTextContent('collapsed')
  await page.viewport(1200, 600)
  await expect.element(column).toHaveTextContent('expanded')
})

it.each([
  { stored: '300', width: '300px' },
  { stored: '0', width: '208px' },
  { stored: 'wide', width: '264px' },
])('is $width wide when "$stored" was kept', async ({ stored, width }) => {
  localStorage.setItem(SIDEBAR_WIDTH_STORAGE_KEY, stored)
  await show()
  await expect.poll(() => getComputedStyle(column.element()).width).toBe(width)
  expect(localStorage.getItem(SIDEBAR_WIDTH_STORAGE_KEY)).toBe(stored)
})
