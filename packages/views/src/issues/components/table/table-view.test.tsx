/*
 * Tests the table in a browser against a fixture: each test acts on the page, then compares what
 * is drawn with what the view store or the server was given. show mounts the table and waits for
 * the first titles, so tests begin with rows in place. The small readers query the document anew
 * at each call, which is what lets expect.poll repeat them until the page has caught up.
 */
import '@quorvel/ui/styles.css'
import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { createFixture, type FixtureOptions } from '../../testing/fixture.ts'
import { TableView } from './table-view.tsx'

afterEach(() => vi.restoreAllMocks())

/**
 * The given view is laid over the table mode. The box has a fixed height, so that a long table
 * scrolls inside it.
 */
async function show(options: FixtureOptions, view: Partial<IssueViewState> = {}) {
  const fixture = createFixture({ ...options, view: { viewMode: 'table', ...view } })
  await render(
    <div style={{ height: 600, width: 1200, display: 'flex', flexDirection: 'column' }}>
      <FixtureSurface fixture={fixture} view={TableView} />
    </div>,
  )
  // Rows come after the first render. At least one issue has to be shown, or this wait runs out.
  await expect.poll(titles).not.toEqual([])
  return fixture
}

const rows = () => [...document.querySelectorAll<HTMLElement>('[data-peek-target]')]
const titles = () => rows().map((row) => row.querySelector('a')?.textContent ?? '')
/**
 * Heads without text are dropped, so the title is at index 0.
 */
const heads = () => [...document.querySelectorAll('th')].map((head) => head.textContent).filter(Boolean)
/**
 * The id is also the title, and the place in the list gives position and identifier: the second
 * entry is X-1. An entry without a parent gets null and stands at the top.
 */
const tree = (...names: [id: string, parent?: string, fields?: Partial<Issue>][]) =>
  names.map(([id, parent_issue_id = null, fields], position) =>
    makeIssue({ id, title: id, identifier: `X-${position}`, position, parent_issue_id, ...fields }),
  )

it('shows sub-issues below their parents, hides them, and can do without the tree', async () => {
  const { viewStore } = await show({ issues: tree(['a'], ['a1', 'a'], ['a11', 'a1'], ['b']) })
  await expect.poll(titles).toEqual(['a', 'a1', 'a11', 'b'])
  // Both a and a1 have this button; the first in the document belongs to a.
  await page.getByRole('button', { name: 'Show or hide sub-issues' }).first().click()
  // Folding a takes a11 away too, though only a is stored, because the rows of a folded parent's
  // branch are not walked at all.
  expect(titles()).toEqual(['a', 'b'])
  expect(viewStore.getState().tableCollapsedParents).toEqual(['a'])
  viewStore.getState().toggleTableHierarchy()
  // Sorted before comparing, since without the tree only the set of issues matters here and not
  // their order.
  await expect.poll(() => titles().toSorted()).toEqual(['a', 'a1', 'a11', 'b'])
  expect(page.getByRole('button', { name: 'Show or hide sub-issues' }).elements()).toEqual([])
})

it('reads a group when it comes into view, and folds it', async () => {
  const { viewStore } = await show(
    { issues: tree(['a', undefined, { status: 'todo' }], ['b', undefined, { status: 'done' }]) },
    { tableGrouping: 'status' },
  )
  await expect.poll(titles).toEqual(['a', 'b'])
  await page
    .getByRole('button', { name: /^To do/ })
    .first()
    .click()
  expect(titles()).toEqual(['b'])
  // What is stored is the server's key for the group, not the label on the button.
  expect(viewStore.getState().tableCollapsedGroups).toEqual(['status:todo'])
})

it('renames an issue where it stands, and only when the name is another one', async () => {
  const { find, server } = await show({ issues: tree(['Old name']) })
  const update = vi.spyOn(server, 'updateIssue')
  // Opens the field and fills it, but does not end the edit. The caller does that, as the way it
  // ends is what is tested.
  const rename = async (text: string) => {
    await page.getByRole('button', { name: 'Rename' }).click()
    await userEvent.fill(document.querySelector<HTMLInputElement>('tbody input')!, text)
  }
  await rename('Thrown away')
  await userEvent.keyboard('{Escape}')
  // Spaces around the same name make no new name, and neither does the blank one below. Together
  // with Escape these are three edits that must not reach the server.
  await rename('  Old name ')
  await userEvent.keyboard('{Enter}')
  await rename(' ')
  await userEvent.keyboard('{Enter}')
  expect(update).not.toHaveBeenCalled()
  await rename('New name')
  // Pressing elsewhere takes the focus from the field, which has to save just as Enter would.
  await page.getByRole('textbox', { name: 'Search issues' }).click()
  // The issue is still found by its old name, because tree made that its id.
  await expect.poll(() => find('Old name')?.title).toBe('New name')
  // Counts over the whole test, so it would also catch a late call from one of the three edits
  // above.
  expect(update).toHaveBeenCalledTimes(1)
})

it('moves, hides, widens and sorts columns, but the title stays', async () => {
  const { viewStore } = await show({ count: 20 })
  const keys = () => viewStore.getState().tableColumns.map(({ key }) => key)
  expect(heads().slice(0, 3)).toEqual(['Title', 'Status', 'Priority'])
  document.querySelector<HTMLElement>('[aria-label="Move the column “Status”"]')!.focus()
  // One press moves the column by one place, so Status and Priority change places while Title
  // stays first.
  await userEvent.keyboard('{ArrowRight}')
  expect(keys().slice(0, 3)).toEqual(['title', 'priority', 'status'])

  await page.getByRole('button', { name: 'Status', exact: true }).first().click()
  await page.getByRole('menuitem', { name: 'Sort descending' }).click()
  expect(viewStore.getState()).toMatchObject({ sortBy: 'status', sortDirection: 'desc' })
  await expect.poll(() => document.querySelector('th[data-column-id=status]')?.ariaSort).toBe('descending')
  await page.getByRole('button', { name: 'Status', exact: true }).first().click()
  await page.getByRole('menuitem', { name: 'Hide column' }).click()
  expect(keys()).not.toContain('status')

  const edge = document.querySelector<HTMLElement>('[aria-label="Resize Priority column"]')!
  // Measured before the keys are pressed, as the expected width is reckoned from it.
  const width = edge.closest('th')!.getBoundingClientRect().width
  edge.focus()
  // One press with Shift widens and one without narrows. Together they have to leave the column 12
  // wider than its measured width, rounded to a whole number.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{ArrowLeft}')
  const stored = () => viewStore.getState().tableColumns.find(({ key }) => key === 'priority')?.width
  await expect.poll(stored).toBe(Math.round(width) + 12)
})

it('selects a range with Shift, and all that it has read', async () => {
  await show({ issues: tree(['a'], ['b'], ['c'], ['d']) })
  const box = (name: string) => document.querySelector<HTMLElement>(`[role=checkbox][aria-label="${name}"]`)!
  const selected = () =>
    rows()
      .filter(({ dataset }) => dataset['state'] === 'selected')
      .map(({ dataset }) => dataset['peekTarget'])
  // The first click sets one end of the range at d. The second is higher up, at b, so the range
  // has to work upwards as well and take in c between them.
  box('Select X-3').click()
  // click() cannot carry a held key, so the event is built by hand. It has to bubble to reach
  // React's listener at the root.
  box('Select X-1').dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey: true }))
  await expect.poll(selected).toEqual(['b', 'c', 'd'])
  const all = box('Select all issues shown')
  // Three of four are selected. From this mixed state a click selects the rest, and only the next
  // one clears them.
  expect(all.ariaChecked).toBe('mixed')
  all.click()
  await expect.poll(selected).toEqual(['a', 'b', 'c', 'd'])
  all.click()
  await expect.poll(selected).toEqual([])
})

it('says what could not be read, and reads it when asked', async () => {
  const fixture = await show({ count: 150 }, { tableHierarchy: false })
  // Taken before the spy replaces it, so that the real read can be put back behind the spy later.
  const read = fixture.server.listIssueTableRows
  // The first page has been read by now, so only the reads that follow are refused.
  const refuse = vi.spyOn(fixture.server, 'listIssueTableRows').mockRejectedValue(new Error('No'))
  const scroller = document.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  // Going to the end brings the row that loads more into view, which starts the next read.
  scroller.scrollTop = scroller.scrollHeight
  const retry = page.getByRole('button', { name: 'Could not load more. Try again' })
  await expect.element(retry).toBeVisible()
  refuse.mockImplementation((request: IssueTablePageRequest) => read(request))
  await retry.click()
  // 150 × 36 is 5400 px, a height that the rows of the first page alone must not reach for this to
  // prove anything.
  await expect.poll(() => scroller.scrollHeight).toBeGreaterThan(150 * 36)
})
