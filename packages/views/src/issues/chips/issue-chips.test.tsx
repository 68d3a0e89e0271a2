/*
 * Checks mentions of issues in a text: what they say, which requests they cause, what a click
 * does, and what the hover card shows. `serve` provides a small server with one issue in its list
 * and one that can only be fetched by id, and each test renders against its own copy. The last
 * test covers the choice of a pull request separately.
 */
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { makeTask, went } from '../../actors/actors.test-support.tsx'
import { OpenIssueContextMenuContext } from '../../context-menu/issue-context-menu.ts'
import { show } from '../pickers/pickers.test-support.tsx'
import { CurrentIssueRenderContextProvider } from '../peek/current-issue.tsx'
import { IssuePeekActionsContext } from '../peek/peek-contexts.ts'
import { RichMention } from '../../rich-content/rich-mention.tsx'
import { leadPullRequest } from './issue-hover-card-properties.tsx'
import { IssueMentionLink } from './issue-mention-link.tsx'

const listed = makeIssue({ id: 'listed', identifier: 'QRV-1', title: 'Edits are lost' })
const further = makeIssue({ id: 'further', identifier: 'QRV-2', title: 'Tiles flicker' })
const gone = new ApiError('Gone', 404, 'Not Found')

/**
 * Any id other than `further` is rejected with a 404, so mentions of unknown issues have to use
 * their fallback.
 */
const serve = () => ({
  listIssues: vi.fn(() => Promise.resolve({ issues: [listed], total: 1 })),
  getIssue: vi.fn((id: string) => (id === 'further' ? Promise.resolve(further) : Promise.reject(gone))),
})
// `went` is imported and keeps its calls between tests, which would break the exact comparison of
// navigations.
beforeEach(() => vi.clearAllMocks())

it('names issues in a text, and asks only for those that no list has', async () => {
  const server = serve()
  await show(
    <CurrentIssueRenderContextProvider value={further}>
      <IssueMentionLink issueId="listed" />
      <IssueMentionLink issueId="listed" />
      <IssueMentionLink issueId="further" />
      <IssueMentionLink issueId="0123456789" />
      <IssueMentionLink issueId="deleted" fallbackLabel="QRV-9" />
    </CurrentIssueRenderContextProvider>,
    { server },
  )
  await expect.element(page.getByRole('link', { name: 'Edits are lost' }).last()).toBeVisible()
  const shown = page.getByRole('link').elements()
  // The third mention is the issue that the text belongs to, so it says so instead of giving the
  // title. The last two can't be loaded: one shows the first eight characters of its id, the other
  // its fallback label.
  expect(shown.map(({ textContent }) => textContent)).toEqual([
    'QRV-1 Edits are lost',
    'QRV-1 Edits are lost',
    'This issue · QRV-2',
    '01234567',
    'QRV-9',
  ])
  expect(server.listIssues).toHaveBeenCalledOnce()
  // One request for each issue that the list lacks, in the order of the mentions. `listed` is
  // mentioned twice but isn't among them.
  expect(server.getIssue.mock.calls.map(([id]) => id)).toEqual(['further', '0123456789', 'deleted'])
})

it('opens the page, with Shift the peek beside the text, and the menu of the issue', async () => {
  const peek = { open: vi.fn(), toggle: vi.fn(), close: vi.fn(), publishColumns: vi.fn() }
  const openMenu = vi.fn()
  await show(
    <IssuePeekActionsContext value={peek}>
      <OpenIssueContextMenuContext value={openMenu}>
        <IssueMentionLink issueId="listed" />
      </OpenIssueContextMenuContext>
    </IssuePeekActionsContext>,
    { server: serve() },
  )
  const link = page.getByRole('link', { name: 'Edits are lost' })
  await link.click()
  await userEvent.keyboard('{Shift>}')
  await link.click()
  await userEvent.keyboard('{/Shift}')
  await link.click({ button: 'right' })
  // Each list has exactly one entry, so no click did two things: Shift didn't also navigate, and
  // the right button didn't also open the peek. The path uses the identifier, although the mention
  // only has the id.
  expect(went.mock.calls).toEqual([['push', '/acme/issues/QRV-1']])
  expect(peek.toggle.mock.calls).toEqual([['listed']])
  expect(openMenu.mock.calls.map(([issue]) => issue.id)).toEqual(['listed'])
})

it('reads nothing for a card before somebody points at the mention', async () => {
  const issue = makeIssue({
    id: 'listed',
    title: 'Edits are lost',
    status: 'in_progress',
    priority: 'high',
    description: '**Both** tabs write',
    assignee_type: 'agent',
    assignee_id: 'fern',
    labels: ['a', 'b', 'c', 'd', 'e'].map((name) => ({ id: name, name, color: '#3b82f6' })),
    creator_type: 'member',
    creator_id: 'priya',
  })
  // The list still returns the short version of the issue. The description can only come from
  // `getIssue`, so its text proves that the card has fetched the issue.
  const server = {
    ...serve(),
    getIssue: vi.fn(() => Promise.resolve(issue)),
    getChildIssueProgress: () => Promise.resolve({ progress: [{ parent_issue_id: 'listed', done: 2, total: 3 }] }),
    listIssuePullRequests: () => Promise.resolve({ pull_requests: [] }),
  }
  await show(<RichMention type="issue" id="listed" label="QRV-1" />, {
    server,
    tasks: [makeTask('atlas', { issue_id: 'listed' }), makeTask('fern', { issue_id: 'listed', status: 'queued' })],
  })
  const mention = page.getByRole('link', { name: 'Edits are lost' })
  await expect.element(mention).toBeVisible()
  // Checked once the title is visible, when the mention has all it needs. A request at this point
  // would be for a card that nobody has asked for.
  expect(server.getIssue).not.toHaveBeenCalled()
  await mention.hover()
  await expect.element(page.getByText('Both tabs write')).toBeVisible()
  await expect.element(page.getByText('2/3')).toBeVisible()
  const rows = [...document.querySelectorAll('dl dt')].map((term) => [
    term.textContent,
    term.nextElementSibling!.textContent,
  ])
  // Comparing all rows also proves what is absent: without pull requests there is no row for them.
  // The assignee's row shows Fern's own queued task, not the one of `atlas` on the same issue.
  // Three of the five labels are named.
  expect(rows).toEqual([
    ['Assignee', '🦊FernQueued'],
    ['Labels', 'abc+2'],
    ['Sub-issues', '2/3'],
  ])
})

// An open pull request wins even if a merged one comes first, and an empty list gives undefined.
it.each([
  [['merged', 'open', 'closed'], 'open'],
  [['merged', 'closed'], 'merged'],
  [[], undefined],
])('of pull requests that are %j it shows the one that is %s', (states, lead) =>
  expect(leadPullRequest(states.map((state) => ({ state }) as PullRequest))?.state).toBe(lead),
)
