/*
 * Checks with a real router that a key pressed during a slow navigation first completes the
 * rendering and then acts on the new page. The shell reports the rendered path, which is compared
 * with the router's location to tell that a page is pending. Each page records its keys from an
 * effect, so an entry names the page that was really mounted.
 */
import { useEffect } from 'react'
import { createMemoryRouter, Outlet, useLocation } from 'react-router'
import { RouterProvider } from 'react-router/dom'
import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useRenderedRouteStore, useReportRenderedRoute } from '../../shell/rendered-route-store.ts'
import { showNextPageOnKey } from './next-page-keys.ts'

/** Which page received which key, for example "s /inbox". */
let taken: string[]
/** Set while the code of "/late" is loading. */
let loading: Promise<void> | undefined

function Shell() {
  const { pathname, search } = useLocation()
  useReportRenderedRoute(pathname, search)
  return <Outlet />
}

/** Makes a page render slowly. React pauses between the rows, so that a key can arrive before the page is complete. */
function SlowRow() {
  // Fifty rows of 10 ms each take about half a second, long enough for a key to arrive in between.
  const end = performance.now() + 10
  while (performance.now() < end);
  return null
}

function Page() {
  const { pathname } = useLocation()
  useEffect(() => {
    const take = ({ key }: KeyboardEvent) => void taken.push(`${key} ${pathname}`)
    document.addEventListener('keydown', take)
    return () => document.removeEventListener('keydown', take)
  }, [pathname])
  // The issue page has no slow rows, so each test starts quickly. The chat page takes the focus,
  // which moves typed letters into its field.
  return (
    <>
      {Array.from({ length: 50 }, (_, row) => pathname !== '/issue' && <SlowRow key={row} />)}
      {pathname === '/chat' && <input ref={(field) => field?.focus()} />}
    </>
  )
}

async function start() {
  const pages = ['issue', 'inbox', 'chat'].map((path) => ({ path, element: <Page key={path} /> }))
  const late = { path: 'late', element: <Page key="late" />, handle: { preload: () => loading } }
  const router = createMemoryRouter([{ path: '/', element: <Shell />, children: [...pages, late] }], {
    initialEntries: ['/issue'],
  })
  await render(<RouterProvider router={router} />)
  onTestFinished(showNextPageOnKey(router))
  return router
}

beforeEach(() => {
  taken = []
  loading = undefined
  // An empty path means that no page is rendered yet, and keys are then left alone. A path from
  // the previous test would look like a pending navigation.
  useRenderedRouteStore.setState({ pathname: '' })
})

it('a key that is pressed while the next page renders acts on that page, not on the one that is being left', async () => {
  const router = await start()
  void router.navigate('/inbox')
  await userEvent.keyboard('s')
  expect(taken).toEqual(['s /inbox'])
})

it('letters arrive in the text field that the next page focuses', async () => {
  const router = await start()
  void router.navigate('/chat')
  await userEvent.keyboard('Hello there')
  expect(document.activeElement).toHaveValue('Hello there')
  // "H" was pressed on the body. Once the chat page has the focus, the key is sent again to its
  // field, where the page's listener sees it.
  expect(taken[0]).toBe('H /chat')
})

it('while the code of the next page loads, only shortcuts such as Ctrl+K and keys for a focused tab still work', async () => {
  const router = await start()
  const tab = document.createElement('button')
  document.body.append(tab)
  onTestFinished(() => tab.remove())
  loading = Promise.resolve()
  void router.navigate('/late')
  const press = (init: KeyboardEventInit, target: Element = document.body) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init }))
  // Both "s" keys are dropped, even the one on the tab, because a single character counts as meant
  // for the page. Ctrl+K passes because of its modifier, and F10 because it is a named key on an
  // element outside the page.
  press({ key: 's' })
  press({ key: 's' }, tab)
  press({ key: 'k', ctrlKey: true })
  press({ key: 'F10', shiftKey: true }, tab)
  expect(taken).toEqual(['k /issue', 'F10 /issue'])
  loading = undefined
  // The page can be rendered now, so this key renders it synchronously. The focus stays on the
  // body, and the same event goes on to the new page's listener.
  press({ key: 'j' })
  expect(taken.slice(2)).toEqual(['j /late'])
})
