/*
 * Checks where a path ends up: in an overlay, the active tab, another tab, another workspace or
 * another window. The tests call the navigation functions and then read the tab store and the
 * overlay store, without a router. The bridge to other windows is a mock that records its calls.
 * Every test starts with one tab at "/w/issues" and no overlay.
 */
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { useWindowOverlayStore } from '../../content/window-overlay-store.ts'
import { routeIssueDeepLinkPath, showPath, tabNavigation } from './navigation-adapter.ts'

const tabs = () => useTabStore.getState()
const active = () => getActiveTab(tabs())!
const overlay = () => useWindowOverlayStore.getState().overlay
const otherWindow = vi.fn<DesktopAPI['focusWorkspaceWindow']>()

beforeEach(() => {
  // Only the workspace "elsewhere" is open in another window. For any other slug the mock returns
  // false, so the path is shown in this window.
  otherWindow.mockReset().mockImplementation((slug) => slug === 'elsewhere')
  window.desktopAPI = { focusWorkspaceWindow: otherWindow } as Partial<DesktopAPI> as typeof window.desktopAPI
  useWindowOverlayStore.getState().close()
  tabs().reset()
  tabs().switchWorkspace('w')
})
afterEach(() => {
  delete window.desktopAPI
})

it.each([
  ['/workspaces/new', { type: 'new-workspace' }],
  ['/onboarding', { type: 'onboarding' }],
  ['/invitations', { type: 'invitations' }],
  ['/invite/a%20b', { type: 'invitations', invitationId: 'a b' }],
  ['/invite/%', null],
])('%s opens %o over the tab, which stays', (path, shown) => {
  // "/invite/a%20b" is decoded to "a b". "/invite/%" can't be decoded, so it opens no overlay, but
  // it still counts as handled and doesn't navigate the tab.
  const before = active()
  tabNavigation.push(path)
  expect(overlay()).toEqual(shown)
  expect(active()).toBe(before)
  tabNavigation.push('/w/inbox')
  expect(overlay()).toBeNull()
})

it('a push to the same address leaves no way back', () => {
  tabNavigation.push('/w/issues')
  expect(tabNavigation.canGoBack()).toBe(false)
  tabNavigation.push('/w/inbox')
  expect(tabNavigation.canGoBack()).toBe(true)
})

it('a pinned tab stays, and its links open beside it', () => {
  tabs().togglePin(active().id)
  // Another sort order is still the same page, so the pinned tab itself takes the new address.
  tabNavigation.push('/w/issues?sort=title')
  expect(active()).toMatchObject({ url: '/w/issues?sort=title', pinned: true })
  tabNavigation.push('/w/inbox')
  expect(active()).toMatchObject({ url: '/w/inbox', pinned: false })
  tabs().setActiveTab(tabs().byWorkspace['w']!.tabs[0]!.id)
  // The inbox tab is reused although its address has no query, and is then navigated to the exact
  // path. That is why two tabs remain, not three.
  tabNavigation.push('/w/inbox?issue=1')
  expect(active()).toMatchObject({ url: '/w/inbox?issue=1', pinned: false })
  expect(tabs().byWorkspace['w']!.tabs.map(({ url }) => url)).toEqual(['/w/issues?sort=title', '/w/inbox?issue=1'])
})

it('a page that was left navigates its own tab, unless that shows another page or is pinned', () => {
  tabNavigation.push('/w/skills/1?view=files')
  const { id } = active()
  tabs().openTab('/w/inbox', '', { activate: true })
  const urls = () => tabs().byWorkspace['w']!.tabs.map(({ url }) => url)
  // The second argument names the page that asks for the move. The tab shows skill 1, so a request
  // from skill 2 is ignored.
  tabNavigation.navigateTab(id, '/w/skills/2', '/w/skills')
  expect(urls()).toEqual(['/w/skills/1?view=files', '/w/inbox'])
  tabNavigation.navigateTab(id, '/w/skills/1', '/w/skills')
  expect(urls()).toEqual(['/w/skills', '/w/inbox'])
  expect(active().url).toBe('/w/inbox')
  tabs().togglePin(id)
  tabNavigation.navigateTab(id, '/w/skills', '/w/docs')
  expect(urls()).toContain('/w/skills')
})

it('a path of another workspace goes to its window, or brings the workspace here', () => {
  tabNavigation.push('/elsewhere/issues')
  tabNavigation.push('/elsewhere/inbox?issue=1')
  tabNavigation.openInNewTab('/elsewhere/inbox?issue=1')
  // A path with a query makes the other window navigate to it, while a plain path only brings its
  // tab forward. Opening in a new tab passes false even with a query.
  expect(otherWindow.mock.calls.map(([, , options]) => options?.navigate)).toEqual([false, true, false])
  expect(tabs().activeWorkspaceSlug).toBe('w')

  tabNavigation.push('/x/inbox')
  tabNavigation.push('/w/issues')
  // Workspace "x" already has an inbox tab from the first push, so that tab gets the query and no
  // second one opens.
  tabNavigation.push('/x/inbox?issue=2')
  expect(active().url).toBe('/x/inbox?issue=2')
  expect(tabs().byWorkspace['x']!.tabs).toHaveLength(1)
})

it('a link from outside shows its exact address in the tab that has the issue', () => {
  tabs().openTab('/w/issues/QRV-1', '')
  routeIssueDeepLinkPath('/w/issues/QRV-1#comment-2')
  expect(active().url).toBe('/w/issues/QRV-1#comment-2')
  // The two tabs are the starting one and the issue's own, which was opened in the background and
  // is now active.
  expect(tabs().byWorkspace['w']!.tabs).toHaveLength(2)
  routeIssueDeepLinkPath('/elsewhere/issues/QRV-1#comment-2')
  expect(otherWindow).toHaveBeenLastCalledWith('elsewhere', '/elsewhere/issues/QRV-1#comment-2', { navigate: true })
})

it.each([
  { what: 'a link from another program', show: () => routeIssueDeepLinkPath('/w/issues/QRV-1#comment-2') },
  { what: 'a link that another window passes on', show: () => showPath('/x/inbox') },
])('$what closes the page that covers the tabs', ({ show }) => {
  useWindowOverlayStore.getState().open({ type: 'new-workspace' })
  show()
  expect(overlay()).toBeNull()
})
