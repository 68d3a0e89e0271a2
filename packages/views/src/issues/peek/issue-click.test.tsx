/*
 * Clicks a real link in the browser and checks what opens, for each preference and modifier key.
 * The mocked peek actions and the navigation spy both record their calls, and `click` merges these
 * into one list of outcomes. The last test checks how a stored preference gets into the store.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { InWindow, went } from '../../actors/actors.test-support.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useIssuePeekLinkProps } from './issue-click.ts'
import { useIssueOpeningStore, type IssueOpenMode } from './issue-opening-store.ts'
import { IssuePeekActionsContext } from './peek-contexts.ts'

const issue = { id: '1', identifier: 'QRV-1' }
const peek = { open: vi.fn(), toggle: vi.fn(), close: vi.fn(), publishColumns: vi.fn() }
// The store lives in the module and keeps its state between tests, so the preference has to be
// reset along with the mocks.
beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  useIssueOpeningStore.setState({ openMode: 'page' })
})

const Card = () => (
  <AppLink href="/acme/issues/QRV-1" {...useIssuePeekLinkProps(issue)}>
    Card
  </AppLink>
)

/** Clicks a card and returns what this has opened. */
async function click(openMode: IssueOpenMode, keys: string, isHosted = true) {
  useIssueOpeningStore.getState().setOpenMode(openMode)
  await render(
    <InWindow>
      <IssuePeekActionsContext value={isHosted ? peek : null}>
        <Card />
      </IssuePeekActionsContext>
    </InWindow>,
  )
  // The `>` keeps the key down during the click. It is released afterwards, so that it doesn't
  // affect the next case.
  if (keys) await userEvent.keyboard(`{${keys}>}`)
  await page.getByRole('link').click()
  if (keys) await userEvent.keyboard(`{/${keys}}`)
  // Both sources are listed, so a click that opened the peek and also navigated would give two
  // entries and fail.
  const peeked = [
    ...peek.open.mock.calls.map(([id]) => `open ${id}`),
    ...peek.toggle.mock.calls.map(([id]) => `toggle ${id}`),
  ]
  return [...peeked, ...went.mock.calls.map(([how]) => how)]
}

it.each<[IssueOpenMode, string, string]>([
  ['page', '', 'push'],
  ['page', 'Shift', 'toggle 1'],
  ['page', 'Control', 'background'],
  ['peek', '', 'open 1'],
  ['peek', 'Shift', 'push'],
  ['peek', 'Control', 'background'],
])('a person who prefers the %s, with "%s" held, gets: %s', async (mode, keys, outcome) => {
  expect(await click(mode, keys)).toEqual([outcome])
})

it('goes to the page where there is no peek', async () => expect(await click('peek', '', false)).toEqual(['push']))

it.each([
  ['{"state":{"openMode":"peek"},"version":0}', 'peek'],
  ['{"state":{"openMode":"PEEK"},"version":0}', 'page'],
  ['{"state":7}', 'page'],
])('reads the preference %s as %s', (stored, openMode) => {
  // The browser sends no storage event to the window that made the change, so the event is
  // dispatched by hand below.
  localStorage.setItem('quorvel_issue_opening', stored)
  // Simulates a change in another window.
  window.dispatchEvent(new StorageEvent('storage', { key: 'quorvel_issue_opening' }))
  expect(useIssueOpeningStore.getState().openMode).toBe(openMode)
})
