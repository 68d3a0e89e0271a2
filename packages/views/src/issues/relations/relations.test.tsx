/*
 * Checks the relation views in a real browser against a fake server and workspace. The tests share
 * one waiting issue, whose numbers are chosen so that it has a finished, an open and an unseen
 * blocker at once. They cover the counts first, then the hover card, the removal of relations and
 * the way from a duplicate to its original.
 */
import { issueRelations } from '@quorvel/core/issues/relations/issue-relations.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Issue, IssueBlockerRef } from '@quorvel/core/types/issue.ts'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { makeAgent, makeSquad, went } from '../../actors/actors.test-support.tsx'
import { useModalStore } from '../../modals/modal-store.ts'
import { show, type Workspace } from '../pickers/pickers.test-support.tsx'
import { IssueBlockedMarkerCard } from './issue-blocked-marker-card.tsx'
import { IssueBlockedMarker } from './issue-blocked-marker.tsx'
import { IssueDuplicateBanner } from './issue-duplicate-banner.tsx'
import { IssueDuplicateOfMarker } from './issue-duplicate-of-marker.tsx'
import { IssueRelationsSection } from './issue-relations-section.tsx'

/**
 * The status follows from `closed` unless the caller gives one, because `more` is spread last and
 * overrides every default.
 */
const ref = (number: number, more: Partial<IssueBlockerRef> = {}): IssueBlockerRef => ({
  id: `id-${number}`,
  identifier: `QRV-${number}`,
  title: `Issue ${number}`,
  status: more.closed ? 'done' : 'todo',
  closed: false,
  via: 'manual',
  ...more,
})
/**
 * `blocked_count` counts unfinished blockers, including those the reader may not see. Only QRV-3
 * is both open and visible, so 2 - 1 = 1 blocker is restricted.
 */
const waiting = makeIssue({
  id: 'id-1',
  blocked_by: [ref(2, { closed: true }), ref(3)],
  blocked_count: 2,
  blocking: [ref(4, { via: 'stage' })],
})
/**
 * Stands in for the server's answer about duplicates. By default the issue has none and is not one
 * itself; a test overrides just the field it needs.
 */
const duplicates = (more: object = {}) => ({
  listIssueDuplicates: () => Promise.resolve({ duplicates: [], duplicate_of: null, ...more }),
})
// `went` is shared by the tests, so its recorded calls must be cleared for exact comparisons to
// hold.
beforeEach(() => vi.clearAllMocks())

it('counts blockers that have ended, and those that the reader may not see', () => {
  // The total is 2 unfinished blockers plus 1 finished one, which makes 3.
  expect(issueRelations(waiting)).toMatchObject({ restricted: 1, finished: 1, total: 3, empty: false })
  // A finished blocker is no longer a relation to show, so the result is empty although
  // `blocked_by` has an entry.
  expect(issueRelations({ blocked_by: [ref(2, { closed: true })] }).empty).toBe(true)
})

it('marks an issue that waits, until it is finished itself', async () => {
  const { container } = await show(
    <>
      <IssueBlockedMarker issue={waiting} delay={0} />
      <IssueBlockedMarker issue={{ ...waiting, status: 'done' }} />
    </>,
  )
  // The text of both markers together. The finished issue must add nothing; if its marker were
  // shown, this would read "22".
  expect(container.textContent).toBe('2')
  await page.getByRole('img', { name: 'Waiting for 2 unfinished issues' }).hover()
  await expect.element(page.getByText('Waiting for 2 issues · 1 of 3 finished')).toBeVisible()
  const rows = page.getByRole('link').elements()
  // The open blocker comes before the finished one, the reverse of their order in `blocked_by`.
  expect(rows.map(({ textContent }) => textContent)).toEqual(['QRV-3Issue 3', 'QRV-2Issue 2'])
  await expect.element(page.getByText('1 issue that you cannot see')).toBeVisible()
})

it('names eight blockers and counts the others', async () => {
  // Gives QRV-2 to QRV-12, all open. Eight get a row, which leaves 11 - 8 = 3.
  const blocked_by = Array.from({ length: 11 }, (_, at) => ref(at + 2))
  await show(<IssueBlockedMarkerCard issue={makeIssue({ blocked_by, blocked_count: 11 })} />)
  expect(page.getByRole('link').elements()).toHaveLength(8)
  await expect.element(page.getByText('3 more')).toBeVisible()
})

/**
 * The leader has a runtime, so being archived is the only reason left why the squad cannot work.
 */
const archived = { agents: [makeAgent('fern', { runtime_id: 'r', archived_at: '2026-01-01' })] }
// Each case holds a name, the fields laid over the waiting issue, the text expected in the card
// and, where needed, a workspace of its own.
it.each<[string, Partial<Issue>, string, Workspace?]>([
  ['an agent', { assignee_type: 'agent', assignee_id: 'atlas' }, 'Atlas starts once'],
  ['a person', { assignee_type: 'member', assignee_id: 'priya' }, 'Priya Raman gets a notification'],
  ['nobody', {}, 'Nobody is assigned'],
  ['an agent without a runtime', { assignee_type: 'agent', assignee_id: 'idle' }, 'Idle cannot work'],
  ['an agent who left', { assignee_type: 'agent', assignee_id: 'gone' }, 'cannot work'],
  [
    'a squad whose leader is archived',
    { assignee_type: 'squad', assignee_id: 'day' },
    'Day cannot work',
    { ...archived, squads: [makeSquad('day', { name: 'Day', leader_id: 'fern' })] },
  ],
  ['anybody, in the backlog', { status: 'backlog', assignee_type: 'agent', assignee_id: 'atlas' }, 'In the backlog'],
])('says what follows for %s', async (_who, fields, said, workspace) => {
  await show(<IssueBlockedMarkerCard issue={{ ...waiting, ...fields }} />, workspace)
  await expect.element(page.getByText(said)).toBeVisible()
})

it('takes a relation away that people made, one at a time, and says why it could not', async () => {
  // Keeps the request open until the test rejects it, so that the disabled buttons can be observed
  // in between.
  const refusal = Promise.withResolvers<never>()
  const updateIssue = vi.fn(() => refusal.promise)
  const blocking = [ref(4, { via: 'stage' }), ref(5)]
  await show(<IssueRelationsSection issue={{ ...waiting, blocking }} />, { server: { ...duplicates(), updateIssue } })
  // The rows are QRV-3, QRV-4 and QRV-5. The finished QRV-2 has none, and QRV-4 has no remove
  // button because it comes from a stage.
  expect(page.getByRole('link').elements()).toHaveLength(3)
  const remove = page.getByRole('button', { name: /^Remove the relation/ })
  expect(remove.elements().map((button) => button.getAttribute('aria-label'))).toEqual([
    'Remove the relation to QRV-3',
    'Remove the relation to QRV-5',
  ])
  // The remove button has no width until its row is hovered, so the hover must come before the
  // click.
  await page.getByRole('link', { name: 'QRV-5' }).hover()
  await remove.last().click()
  // The relation is stored on the blocked issue, so the update goes to id-5 and names id-1 as the
  // blocker to remove.
  expect(updateIssue.mock.calls).toEqual([['id-5', { remove_blocked_by: ['id-1'] }]])
  // The button for QRV-3 belongs to the other mutation but must be disabled as well.
  for (const button of remove.all()) await expect.element(button).toBeDisabled()
  refusal.reject(new Error('Only members can do that'))
  await expect.element(page.getByRole('alert')).toHaveTextContent('Only members can do that')

  await page.getByRole('button', { name: 'Add a relation' }).click()
  await page.getByRole('menuitem', { name: 'Add blocker' }).click()
  expect(useModalStore.getState()).toMatchObject({ modal: 'issue-add-blocker', data: { issueId: 'id-1' } })
})

it('leads from a duplicate to the original', async () => {
  const original = makeIssue({ id: 'id-7', identifier: 'QRV-7', title: 'The first' })
  const copy = makeIssue({ id: 'id-8', status: 'cancelled', duplicate_of: original })
  // `press` listens on the element around the markers, in the place of a row that reacts to
  // presses.
  const [unmark, press] = [vi.fn(), vi.fn()]
  await show(
    <>
      <IssueDuplicateBanner issue={copy} onUnmark={unmark} />
      <div onPointerDown={press}>
        <IssueDuplicateOfMarker issue={copy} insideLink />
        <IssueDuplicateOfMarker issue={{ ...copy, status: 'todo' }} insideLink />
      </div>
    </>,
    { server: duplicates({ duplicate_of: original }) },
  )
  await page.getByRole('button', { name: 'Not a duplicate' }).click()
  expect(unmark).toHaveBeenCalledOnce()
  const marker = page.getByRole('link', { name: 'Duplicate of QRV-7 The first', exact: true })
  await marker.click({ button: 'middle' })
  // Focus is set directly, without a click, so that the second navigation can only come from the
  // Enter key.
  marker.element().focus()
  await userEvent.keyboard('{Enter}')
  expect(went.mock.calls).toEqual([
    ['background', '/acme/issues/QRV-7'],
    ['push', '/acme/issues/QRV-7'],
  ])
  // The middle click did press the marker, so this shows that the press stopped there.
  expect(press).not.toHaveBeenCalled()
})
