/*
 * Drives the board in a real browser and checks its columns, drawn cards, scrolling, paging, new
 * issues and dragging through the DOM. Most tests call show, which builds a fixture and mounts
 * BoardView over it; the test of a refused move mounts a whole issue surface instead. The small
 * query helpers read the document anew on each call, so they can be polled while the board
 * settles. What the board publishes for the peek reaches the tests through PeekHost and the
 * variable it writes to.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import '@quorvel/ui/styles.css'
import { useState, type ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { IssueColumns } from '../peek/issue-columns.ts'
import { IssuePeekActionsContext, type RevealIssue } from '../peek/peek-contexts.ts'
import { IssueSurfaceWithStore } from '../surface/issue-surface.tsx'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture, type FixtureOptions } from '../testing/fixture.ts'
import { BoardView } from './board-view.tsx'

/**
 * Holds what the board last passed to publishColumns. It isn't reset between tests, so a test has
 * to render a board before it reads this.
 */
let published: { columns: IssueColumns | null; reveal?: RevealIssue }
function PeekHost({ children }: { children: ReactNode }) {
  // The initializer runs once per mount, so the context value stays the same object when the host
  // renders again.
  const [actions] = useState(() => ({
    open: vi.fn(),
    toggle: vi.fn(),
    close: vi.fn(),
    show: vi.fn(),
    publishColumns: (columns: IssueColumns | null, reveal?: RevealIssue) => {
      published = { columns, reveal }
    },
  }))
  return <IssuePeekActionsContext value={actions}>{children}</IssuePeekActionsContext>
}

// Some tests depend on this size: one probes the point 120, 400, and another expects a card to end
// above 800.
beforeEach(() => page.viewport(1200, 800))

async function show(
  options: FixtureOptions,
  { projectId, arrange }: { projectId?: string; arrange?: () => void } = {},
) {
  // The view of the options is spread last, so a test can change one setting and keep the rest: {
  // grouping: 'project' } still gives a board.
  const fixture = createFixture({ ...options, view: { viewMode: 'board', grouping: 'status', ...options.view } })
  arrange?.()
  await render(
    <div style={{ height: 780 }}>
      <FixtureSurface fixture={fixture} view={BoardView} host={PeekHost} projectId={projectId} />
    </div>,
  )
  return fixture
}

const columns = () => [...document.querySelectorAll<HTMLElement>('[data-qv=board-column]')]
/**
 * Assumes that the column is there, whereas card may return null, because cards out of view
 * needn't be in the DOM.
 */
const column = (id: string) => document.querySelector<HTMLElement>(`[data-drop-zone="${id}"]`)!
const heads = () => columns().map((each) => each.querySelector('header')!.textContent)
const cardsOf = (id: string) => [...column(id).querySelectorAll('[data-peek-target]')]
const card = (id: string) => document.querySelector<HTMLElement>(`[data-peek-target="${id}"]`)
const inStatus = (status: string, count: number) =>
  Array.from({ length: count }, (_, index) =>
    makeIssue({ id: `${status}-${index}`, title: `${status} ${index}`, status, position: index }),
  )

// The expected heads are the whole text of a header run together: 'Backlog1' is the name Backlog
// followed by the count 1.
it.each<{ grouping: IssueGrouping; first: string; last: string }>([
  { grouping: 'status', first: 'Backlog1', last: 'Done0' },
  { grouping: 'project', first: 'No project1', last: '📱Mobile 5.01' },
  { grouping: 'assignee', first: 'MHMira Halvorsen1', last: 'Unassigned1' },
  { grouping: 'property:area', first: 'Field1', last: 'No value1' },
  // Number properties and deleted ones can't be used as columns.
  { grouping: 'property:estimate', first: 'Backlog1', last: 'Done0' },
  { grouping: 'property:removed', first: 'Backlog1', last: 'Done0' },
])('has a column for each $grouping', async ({ grouping, first, last }) => {
  // Issue a has a value for every grouping. Issue b has no project or assignee, and its area is an
  // unknown option, so it must be counted under "No value" rather than get lost.
  const issues = [
    makeIssue({
      id: 'a',
      status: 'backlog',
      project_id: 'project-1',
      assignee_type: 'member',
      assignee_id: 'member-1',
      properties: { area: 'area-1' },
    }),
    makeIssue({ id: 'b', status: 'todo', properties: { area: 'an option that was removed' } }),
  ]
  await show({ issues, view: { grouping } })
  await expect.poll(() => [heads()[0], heads().at(-1)]).toEqual([first, last])
  expect(first).toContain(columns()[0]!.ariaLabel!)
  // Whatever the grouping, each issue must be published exactly once. The ids are sorted because
  // the order of the columns differs between the cases.
  expect(published.columns?.flat().toSorted()).toEqual(['a', 'b'])
})

it('draws all of 30 cards, and of more those that can be seen', async () => {
  await show({ issues: [...inStatus('todo', 30), ...inStatus('done', 31)] })
  await expect.poll(() => cardsOf('status:todo')).toHaveLength(30)
  await expect.poll(() => cardsOf('status:done').length).toBeGreaterThan(5)
  expect(cardsOf('status:done').length).toBeLessThan(31)
  // This is the last of the 31 cards, so reveal has to scroll to it. Until it is drawn the
  // expression is undefined, which fails the comparison and makes the poll try again.
  published.reveal!('done-30')
  await expect.poll(() => card('done-30')?.getBoundingClientRect().bottom).toBeLessThan(800)
})

it('draws the cards near to what is seen, and leaves every column scrolled to where it was', async () => {
  // The additional projects make the board much wider than the viewport, so that its last column
  // starts out of reach.
  await show({ count: 3000, moreProjects: 40, view: { grouping: 'project' } })
  const board = document.querySelector('[data-board-scroller]')!
  const [first, last] = [columns()[0]!, columns().at(-1)!]
  const cardsIn = (each: HTMLElement) => each.querySelectorAll('[data-peek-target]').length
  expect([cardsIn(first), cardsIn(last)]).toEqual([expect.any(Number), 0])
  expect(cardsIn(first)).toBeGreaterThan(0)
  const scroller = first.querySelector('[data-tab-scroll-root]')!
  scroller.scrollTop = 2500
  // Returns the id of the card at a fixed point in the first column, or undefined if the point is
  // between cards. That is why it is polled.
  const seen = () =>
    document.elementFromPoint(120, 400)?.closest('[data-peek-target]')?.getAttribute('data-peek-target')
  await expect.poll(seen).toBeTruthy()
  // The estimated heights of the cards above are corrected afterwards, which must not move this card away.
  await expect.poll(() => first.querySelector('[data-peek-target]')!.getBoundingClientRect().top).toBeLessThan(-200)
  // Recorded only after cards above the visible ones have been drawn. The card and the offset must
  // both be the same after the trip to the other end.
  const [before, top] = [seen(), scroller.scrollTop]
  expect(top).toBeGreaterThan(2000)

  // More than the board can scroll, so the browser stops at the right end.
  board.scrollLeft = 1e5
  await expect.poll(() => cardsIn(last)).toBeGreaterThan(0)
  expect(cardsIn(first)).toBe(0)
  // The column has no cards in the DOM at this point. It must still keep their height, or the
  // browser would reduce its scrollTop.
  expect(scroller.scrollTop).toBe(top)
  board.scrollLeft = 0
  await expect.poll(seen).toBe(before)
  expect(scroller.scrollTop).toBe(top)
})

it('reads more of a column once its end comes into view', async () => {
  // With 50 issues per page, the column takes three reads: 50, 50 and 20. The header must show the
  // full 120 from the start.
  await show({ issues: inStatus('todo', 120), pageSize: 50 })
  expect(heads()[1]).toBe('To do120')
  const scroller = column('status:todo')
  // Scrolls to the end on each poll, because each page that arrives makes the column longer and
  // moves its end out of view again.
  const seen = () => {
    scroller.scrollTop = scroller.scrollHeight
    return scroller.textContent
  }
  await expect.poll(seen).toContain('No more issues')
  // The text from seen is never empty here, so this scrolls and then looks up the last card.
  await expect.poll(() => seen() && card('todo-119')).not.toBeNull()
})

it('begins new issues with what their column stands for, and with the project of the page', async () => {
  const fixture = await show({ count: 40, view: { grouping: 'project' } }, { projectId: 'project-2' })
  await page.getByRole('button', { name: 'Create issue' }).first().click()
  expect(fixture.created).toEqual([{ project_id: 'project-2' }])
  // Changes the grouping of the board that is already mounted, so the next new issue is the second
  // entry in created.
  fixture.viewStore.setState({ grouping: 'status' })
  await page.getByRole('button', { name: 'Create issue' }).first().click()
  expect(fixture.created[1]).toEqual({ status: 'backlog', project_id: 'project-2' })
})

it('says by what a board is sorted where no card can be put between others', async () => {
  const fixture = await show({
    issues: [...inStatus('todo', 3), ...inStatus('backlog', 3)],
    view: { sortBy: 'due_date' },
  })
  const [from, to] = [middleOf(card('todo-0')!), middleOf(card('backlog-1')!)]
  await mouse.press(from)
  await mouse.move(from, to)
  await expect.element(page.getByText('Order: Due date')).toBeVisible()
  await mouse.release(to)
  await expect.element(page.getByText('Order: Due date')).not.toBeInTheDocument()
  expect(fixture.moves).toMatchObject([{ issueId: 'todo-0', status: 'backlog', position: 0 }])
})

it('puts a card back when its move is refused, and says why', async () => {
  // The page must load the issues for the grouping that replaces a deleted property.
  const view = { viewMode: 'board', grouping: 'property:removed' } as const
  const fixture = createFixture({ issues: inStatus('todo', 2), view })
  // Keeps the move pending until the test rejects it, so that the state between the drop and the
  // answer can be checked.
  const refusal = Promise.withResolvers<never>()
  Object.assign(fixture.server, {
    moveIssue: () => refusal.promise,
    listWakeupSummaries: async () => [],
    getChildIssueProgress: async () => ({ progress: [] }),
    listIssueTableFacets: async () => ({
      facets: [{ kind: 'status', values: [{ key: 'todo', count: 2 }] }],
      total: 2,
    }),
  })
  const Page = () => (
    <IssueSurfaceWithStore store={fixture.viewStore} baseline={null} scope={{ type: 'workspace' }} modes={['board']} />
  )
  await render(
    <div className="flex flex-col" style={{ height: 780 }}>
      <FixtureSurface fixture={fixture} view={Page} />
    </div>,
  )
  await expect.poll(() => card('todo-0')).not.toBeNull()
  const [from, to] = [middleOf(card('todo-0')!), middleOf(column('status:in_progress'))]
  await mouse.press(from)
  await mouse.move(from, to)
  // The empty column must stop saying that it has no issues while the card is held over it.
  expect(column('status:in_progress').textContent).not.toContain('No issues')
  await mouse.release(to)
  // Looks the card up again on each call, as it may be a different element after it changes
  // columns.
  const at = () => card('todo-0')!.closest('[data-drop-zone]')!.getAttribute('data-drop-zone')
  expect(at()).toBe('status:in_progress')
  refusal.reject(new ApiError('Only the lead may start this', 403, 'Forbidden', {}))
  await expect.element(page.getByText('Only the lead may start this')).toBeVisible()
  await expect.poll(at).toBe('status:todo')
  expect(cardsOf('status:todo').map((each) => each.getAttribute('data-peek-target'))).toEqual(['todo-0', 'todo-1'])
})
