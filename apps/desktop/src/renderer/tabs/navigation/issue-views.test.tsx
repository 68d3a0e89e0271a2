import { useActiveIssueViewStore, WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { NavigationProvider } from '@quorvel/views/navigation/navigation-context.tsx'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useMemo } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { searchParamsOfSuffix, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { getActiveTab, useActiveTabUrl, useTabStore } from '../store/tab-store.ts'
import { initIssueViewTabs } from './issue-views.ts'
import { IssueViewUrlSync } from './issue-views-url-sync.tsx'
import { tabNavigation } from './navigation-adapter.ts'

const KEY = 'ws:workspace'
const tabs = () => useTabStore.getState()
const url = () => getActiveTab(tabs())?.url
const views = () => useActiveIssueViewStore.getState()
const client = new QueryClient()
let drawn: unknown[] = []

/** The issues page of the active tab, remounted for each tab like in the application. */
function Page() {
  const tabUrl = useActiveTabUrl() ?? '/'
  const { pathname, suffix } = splitTabUrl(tabUrl)
  const adapter = useMemo(
    () => ({
      ...tabNavigation,
      pathname,
      hash: '',
      searchParams: searchParamsOfSuffix(suffix),
      getShareableUrl: (path: string) => path,
    }),
    [pathname, suffix],
  )
  return (
    <QueryClientProvider client={client}>
      <NavigationProvider value={adapter}>
        <IssueViewUrlSync key={getActiveTab(tabs())?.id} scope={WORKSPACE_SCOPE}>
          <Surface />
        </IssueViewUrlSync>
      </NavigationProvider>
    </QueryClientProvider>
  )
}

function Surface() {
  const view = useActiveIssueViewStore(({ active }) => active[KEY] ?? null)
  drawn.push(view)
  return `view: ${view}`
}

let stop: () => void
beforeEach(() => {
  setCurrentWorkspace('w', 'ws')
  tabs().reset()
  tabs().switchWorkspace('w')
  useActiveIssueViewStore.setState({ active: {} })
  stop = initIssueViewTabs()
  drawn = []
})
afterEach(() => stop())

it('a page opened on a view never shows another one first', async () => {
  views().setActive(KEY, 'old')
  tabs().navigateActiveSession('/w/issues?view=new')
  const { container } = await render(<Page />)
  expect(container.textContent).toBe('view: new')
  expect(new Set(drawn)).toEqual(new Set(['new']))
})

it('the address names the view that was chosen, and back leads past it', async () => {
  tabs().navigateActiveSession('/w/issues?sort=title')
  const { container } = await render(<Page />)
  views().setActive(KEY, 'mine')
  await expect.poll(url).toBe('/w/issues?sort=title&view=mine')
  views().setActive(KEY, null)
  await expect.poll(url).toBe('/w/issues?sort=title')
  tabs().navigateActiveSession('/w/issues?view=other')
  await expect.poll(() => container.textContent).toBe('view: other')
  tabs().goBack()
  await expect.poll(() => container.textContent).toBe('view: null')
  expect(url()).toBe('/w/issues?sort=title')
})

it('each tab keeps its own view', async () => {
  const { container } = await render(<Page />)
  const first = getActiveTab(tabs())!.id
  views().setActive(KEY, 'mine')
  await expect.poll(url).toBe('/w/issues?view=mine')
  tabs().openTab('/w/issues', '', { activate: true })
  await expect.poll(() => container.textContent).toBe('view: null')
  expect(url()).toBe('/w/issues')
  tabs().setActiveTab(first)
  await expect.poll(() => container.textContent).toBe('view: mine')
  tabs().closeOtherTabs(first)
  expect(views().active).toEqual({ [KEY]: 'mine' })
})
