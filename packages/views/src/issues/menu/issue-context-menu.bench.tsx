import { createRoot } from 'react-dom/client'
import { frame } from '../../testing/frames.ts'
import { ListView } from '../list/list-view.tsx'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture } from '../testing/fixture.ts'
import { IssueContextMenuProvider } from './issue-context-menu-provider.tsx'

const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Milliseconds from a right-click to the frame with the menu, for the first one on a page and for another one. Runs in a browser's page. */
export async function measureIssueMenu({ count = 50_000 } = {}): Promise<{ first: number; another: number }> {
  const fixture = createFixture({ count, view: { viewMode: 'list' } })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen bg-page-canvas'
  const root = createRoot(place)
  root.render(<FixtureSurface fixture={fixture} view={ListView} host={IssueContextMenuProvider} />)
  const rows = () => place.querySelectorAll<HTMLElement>('[data-qv=issue-row]')
  while (rows().length < 10) await frame()
  await rest(1000)

  const menu = () => document.querySelector('[role=menu]')
  const open = async (at: number) => {
    const row = rows()[at]!
    const { left, top } = row.getBoundingClientRect()
    const before = performance.now()
    row.dispatchEvent(
      new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX: left + 100, clientY: top + 10 }),
    )
    while (!menu()) await frame()
    await rest(0) // the frame has been painted
    const took = performance.now() - before
    await rest(300)
    menu()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    while (menu()) await frame()
    return took
  }
  const first = await open(2)
  const another = await open(5)
  root.unmount()
  place.remove()
  return { first, another }
}
