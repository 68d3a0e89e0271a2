/*
 * Checks board cards in a browser page, drawn by a plain list instead of a real board. `show`
 * builds a fixture from partial issues, lets a test adjust it before the first render, and waits
 * until there is a card for each issue. The tests then read the DOM through `card` and `text`, or
 * act on it and look at the fixture's data. Peek and cursor come from `Host`, which takes them
 * from objects at module level, so that a test can change them from outside React.
 */
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { addDaysDateOnly } from '@quorvel/core/lib/dates.ts'
import type { Issue, IssueStatus } from '@quorvel/core/types/issue.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import '@quorvel/ui/styles.css'
import { memo, Profiler, type ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore, useStore } from 'zustand'
import { useModalStore } from '../../modals/modal-store.ts'
import { createIssueCursorMark, IssueCursorContext } from '../peek/cursor-context.ts'
import { IssuePeekActionsContext, IssuePeekIdContext } from '../peek/peek-contexts.ts'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture, type FixtureOptions } from '../testing/fixture.ts'
import { BoardCardContent } from './board-card-content.tsx'
import { DraggableBoardCard, type DraggableBoardCardProps } from './draggable-board-card.tsx'

const peek = { open: vi.fn(), toggle: vi.fn(), close: vi.fn(), publishColumns: vi.fn(), show: vi.fn() }
// The mocks and the modal store outlive a test. Without this, calls or an open modal would carry
// over into the next one.
beforeEach(() => {
  vi.clearAllMocks()
  useModalStore.getState().close()
})

/**
 * Tests replace this array to start a new count. The profiler callback reads the variable when it
 * is called, so it writes to the current array.
 */
let redrawn: string[] = []
/**
 * The outer memo keeps a render of the list away from cards whose props are the same. Changes of
 * state or context inside a card still get through, and are recorded under the issue's id.
 */
const Counted = memo((props: DraggableBoardCardProps) => (
  <Profiler id={props.issue.id} onRender={(id) => redrawn.push(id)}>
    <DraggableBoardCard {...props} />
  </Profiler>
))

const Cards = ({ issues, projectMap, childProgressMap }: SurfaceViewProps) =>
  issues.map((issue) => (
    <Counted
      key={issue.id}
      issue={issue}
      project={projectMap.get(issue.project_id ?? '')}
      childProgress={childProgressMap.get(issue.id)}
    />
  ))

const all = { priority: true, description: true, assignee: true, startDate: true, dueDate: true, project: true }
/**
 * Everything is switched on, so that what a card leaves out is due to its issue or to the
 * grouping, not to a hidden property.
 */
const cardProperties = { ...all, childProgress: true, labels: true, pullRequests: true }

const peeked = createStore<{ id: string | null }>(() => ({ id: null }))
const cursor = createIssueCursorMark()
/**
 * The cursor is passed down as one object that stays the same, so a card has to subscribe to it.
 * The peeked id is read here instead, so a change renders `Host` again, but with the same
 * children: only readers of the context are affected.
 */
function Host({ children }: { children: ReactNode }) {
  return (
    <IssuePeekActionsContext value={peek}>
      <IssuePeekIdContext value={useStore(peeked, ({ id }) => id)}>
        <IssueCursorContext value={cursor}>{children}</IssueCursorContext>
      </IssuePeekIdContext>
    </IssuePeekActionsContext>
  )
}

async function show(issues: Partial<Issue>[], view: FixtureOptions['view'] = {}, prepare?: (f: Fixture) => void) {
  const fixture = createFixture({
    issues: issues.map((fields) => makeIssue(fields)),
    view: { viewMode: 'board', grouping: 'status', cardProperties, ...view },
  })
  // Has to come before the render, so that the first load already meets the added statuses or
  // replaced server answers.
  prepare?.(fixture)
  await render(<FixtureSurface fixture={fixture} view={Cards} host={Host} />)
  // Only the cards themselves are certain to be there after this. Tests that need a control or
  // loaded data wait for it separately.
  await expect.poll(() => document.querySelectorAll('[data-board-card]').length).toBe(issues.length)
  return fixture
}
type Fixture = ReturnType<typeof createFixture>

const card = (id: string) => document.querySelector<HTMLElement>(`[data-peek-target="${id}"]`)!
/** Returns a card's visible text with single spaces. */
const text = (id: string) => card(id).innerText.replaceAll(/\s+/g, ' ')

const label = (name: string) => ({ id: name, name, color: '#3b82f6' })
const mira = { assignee_type: 'member', assignee_id: 'member-1' } as const
const otis = { assignee_type: 'agent', assignee_id: 'agent-3' } as const

it('shows what an issue has, and leaves room where it has nothing', async () => {
  // More than a year ahead, so the date isn't overdue, and the pattern below also shows that the
  // year is left out.
  const later = addDaysDateOnly(400)
  await show(
    [
      { id: 'bare', identifier: 'LRK-1', title: 'Bare', description: '![a picture](x.png)' },
      { id: 'mine', title: 'Mine', ...mira, description: 'Seen **twice**' },
      { id: 'full', title: 'Full', ...mira, priority: 'high', due_date: later, project_id: 'project-2' },
      { id: 'labels', title: 'Labels', labels: ['a', 'b', 'c', 'd'].map(label), properties: { estimate: 0, gone: 7 } },
    ],
    { cardPropertyIds: ['gone', 'area', 'estimate'] },
  )
  // The description consists of a picture only, which leaves no preview text.
  expect(text('bare')).toBe('LRK-1 Bare')
  await expect.element(page.getByRole('link').first()).toHaveAccessibleName('LRK-1 Bare')
  expect(text('mine')).toMatch(/Mine Seen twice MH Mira Halvorsen Updated .+ ago$/)
  // With a project and a due date on the card, the assignee is reduced to initials and the time of
  // the update is gone. The full name must then still be available as a label, which the next
  // check covers.
  expect(text('full')).toMatch(/Full 🗺️ Dispatch MH \w+ \d+$/)
  expect(card('full').querySelector('[aria-label="Mira Halvorsen"]')).not.toBeNull()
  // Of four labels, two are named and the others counted as "+2". The estimate of 0 is shown,
  // because zero is a value. The 7 stored under `gone` isn't, although the view asks for it.
  expect(text('labels')).toMatch(/Labels a b \+2 0$/)
})

// In each row, the expected text lacks just the field that the cards are grouped by. The issue has
// all three, so the other two must remain.
it.each<[string, FixtureOptions['view'], RegExp]>([
  ['person', { grouping: 'assignee' }, /One Dispatch Field$/],
  ['project', { grouping: 'project' }, /One Field MH Mira/],
  ['property', { grouping: 'property:area' }, /One Dispatch MH Mira/],
  ['lane of a person', { viewMode: 'swimlane', swimlaneGrouping: 'assignee' }, /One Dispatch Field$/],
])('does not repeat the %s that its column stands for', async (_what, view, shown) => {
  const issue = { id: 'one', title: 'One', ...mira, project_id: 'project-2', properties: { area: 'area-1' } }
  await show([issue], { cardPropertyIds: ['area'], ...view })
  // Drops icons and punctuation before matching. "One 🗺️ Dispatch" first becomes "One", two spaces
  // and "Dispatch", and the second replacement joins the spaces.
  expect(
    text('one')
      .replaceAll(/[^\w ]+/g, '')
      .replaceAll(/ +/g, ' '),
  ).toMatch(shown)
})

it('shows a Hebrew title from right to left', async () => {
  await show([{ id: 'map', title: 'תיקון API' }])
  // Measures where each word is painted, since the order in the DOM is the same for both
  // directions. From right to left, the first word has the larger left edge.
  const [first, second] = ['תיקון', 'API'].map((word) => {
    const title = card('map').querySelector('p')!.firstChild as Text
    const range = new Range()
    range.setStart(title, title.data.indexOf(word))
    range.setEnd(title, title.data.indexOf(word) + word.length)
    return range.getBoundingClientRect()
  })
  expect(first!.left).toBeGreaterThan(second!.left)
})

it('marks a due date once its day is over', async () => {
  await show([
    { id: 'past', due_date: addDaysDateOnly(-1) },
    { id: 'today', due_date: addDaysDateOnly(0), start_date: addDaysDateOnly(-5) },
  ])
  const red = (id: string) => card(id).querySelectorAll('.text-destructive').length
  // Due today is not overdue yet, and a start date five days ago doesn't count either, so only the
  // first card has a red element.
  expect([red('past'), red('today')]).toEqual([1, 0])
})

it('names a status of the workspace’s own', async () => {
  const own: IssueStatus = {
    id: 's',
    key: 'waiting_room',
    name: 'Waiting room',
    category: 'started',
    is_system: false,
    position: 9,
  }
  await show(
    [
      { id: 'own', status: 'waiting_room' },
      { id: 'gone', status: 'long_gone' },
    ],
    {},
    ({ workspace }) => workspace.statuses.push(own),
  )
  expect(text('own')).toContain('Waiting room')
  // A status that the workspace doesn't list gets no text, not even its key.
  expect(text('gone')).not.toContain('gone')
})

const run = (issue_id: string, fields: Partial<AgentTask> = {}): AgentTask => ({
  id: `run-${issue_id}`,
  agent_id: 'agent-1',
  issue_id,
  status: 'running',
  created_at: '',
  ...fields,
})

it('tells where agents are at work, and where they wait', async () => {
  await show([{ id: 'runs' }, { id: 'waits' }, { id: 'rests' }], {}, ({ server }) => {
    const tasks = [run('runs'), run('waits', { status: 'queued' }), run('rests', { status: 'completed' })]
    server.listAgentTaskSnapshot = async () => tasks as never[]
  })
  // Only the first check has to poll. All three tasks come in the same answer, so the other two
  // cards can be read right after it.
  await expect.poll(() => text('runs')).toContain('Working')
  expect(text('waits')).toContain('Queued')
  expect(text('rests')).not.toMatch(/Working|Queued/)
})

it('is changed in place, and asks before an agent starts', async () => {
  const { find } = await show([{ id: 'one', title: 'One', priority: 'low', ...mira }])
  await page.getByRole('button', { name: 'Low' }).click()
  await page.getByRole('option', { name: 'Urgent' }).click()
  await expect.poll(() => find('one')?.priority).toBe('urgent')

  const pick = async (name: string) => {
    // Finds the button by its avatar, because its name depends on who is assigned.
    await userEvent.click(card('one').querySelector('button:has([data-slot=avatar])')!)
    await page.getByRole('option', { name }).click()
  }
  await pick('Priya Raman')
  await expect.poll(() => find('one')?.assignee_id).toBe('member-2')
  await pick('Otis')
  // Picking a person is saved at once, but picking an agent only opens the confirmation. The
  // assignee therefore stays `member-2` until somebody confirms.
  await expect.poll(() => useModalStore.getState().modal).toBe('issue-run-confirm')
  expect(useModalStore.getState().data).toMatchObject({ issueIds: ['one'], mode: 'assign', assigneeId: 'agent-3' })
  expect(find('one')?.assignee_id).toBe('member-2')
  expect(peek.open).not.toHaveBeenCalled()
})

it('opens the peek with Space, leaves it to a focused control, and other keys to the page', async () => {
  await show([{ id: 'one', priority: 'low' }])
  await expect.element(page.getByRole('button', { name: 'Low' })).toBeVisible()
  const link = card('one').querySelector('a')!
  link.focus()
  await userEvent.keyboard(' ')
  expect(peek.toggle.mock.calls).toEqual([['one']])
  // Dispatched by hand to set `repeat`: holding the key down must not toggle the peek again and
  // again.
  link.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', repeat: true, bubbles: true }))
  card('one').querySelector('button')!.focus()
  await userEvent.keyboard(' ')
  await expect.element(page.getByRole('listbox')).toBeVisible()
  // Still the one call from the link. This covers both the repeated key and the Space that opened
  // the picker.
  expect(peek.toggle).toHaveBeenCalledOnce()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Low' })).toHaveFocus()
  // A listener on the document only hears the key if the card lets it bubble, as shortcuts of the
  // page need.
  const onKeyDown = vi.fn()
  document.addEventListener('keydown', onKeyDown, { once: true })
  await userEvent.keyboard('c')
  expect(onKeyDown).toHaveBeenCalledOnce()
})

it('keeps the link around a pressed control from being dragged away', async () => {
  await show([{ id: 'one', priority: 'low' }])
  await expect.element(page.getByRole('button', { name: 'Low' })).toBeVisible()
  const [link, control] = [card('one').querySelector('a')!, card('one').querySelector('button')!]
  // `dispatchEvent` returns false when a listener has called `preventDefault` on a cancelable
  // event, which is how a drag is refused.
  const isRefused = (from: Element) =>
    !from.dispatchEvent(new DragEvent('dragstart', { bubbles: true, cancelable: true }))
  const press = (type: string) => control.dispatchEvent(new PointerEvent(type, { bubbles: true }))
  expect(isRefused(link)).toBe(false)
  press('pointerdown')
  // While the control is pressed, a drag that starts at the link is refused, but one that starts
  // inside the control is not.
  expect([isRefused(link), isRefused(control.firstElementChild!)]).toEqual([true, false])
  press('pointerup')
  expect(isRefused(link)).toBe(false)
})

it('is only read in the copy that follows the pointer', async () => {
  // Built without `show`, which would draw the draggable cards. `BoardCardContent` gets no
  // `editable` here, so the priority must be an image instead of a button.
  const fixture = createFixture({ issues: [makeIssue({ priority: 'low', ...mira })] })
  await render(
    <FixtureSurface
      fixture={fixture}
      view={({ issues }) => issues.map((issue) => <BoardCardContent key={issue.id} issue={issue} />)}
    />,
  )
  await expect.element(page.getByRole('img', { name: 'Low' })).toBeVisible()
  expect(document.querySelector('button')).toBeNull()
})

it('is drawn again only for what concerns it', async () => {
  const fixture = await show(['a', 'b', 'c', 'd'].map((id) => ({ id, ...otis })))
  // Returns the ids of the cards that `act` redraws. After the first one it waits another frame,
  // so that a card that is redrawn needlessly is caught too. Sorting makes the order of the
  // renders irrelevant.
  const redrawnBy = async (act: () => void) => {
    redrawn = []
    act()
    await expect.poll(() => redrawn.length).toBeGreaterThan(0)
    await new Promise((done) => requestAnimationFrame(done))
    return redrawn.toSorted()
  }
  // The cards are rendered again when the last of their data arrives. Wait until that is over.
  do {
    redrawn = []
    // Any redraw within 300 ms starts another round, so the counts below begin from a quiet page.
    await new Promise((done) => setTimeout(done, 300))
  } while (redrawn.length > 0)
  expect(await redrawnBy(() => fixture.change('b', { title: 'Changed' }))).toEqual(['b'])
  expect(await redrawnBy(() => cursor.setState({ issueId: 'a' }))).toEqual(['a'])
  // Moving the cursor concerns two cards: the one that it leaves and the one that it reaches.
  expect(await redrawnBy(() => cursor.setState({ issueId: 'b' }))).toEqual(['a', 'b'])
  expect(await redrawnBy(() => cursor.setState({ issueId: null }))).toEqual(['b'])
  expect(await redrawnBy(() => peeked.setState({ id: 'c' }))).toEqual(['c'])
  expect(card('c').dataset).toMatchObject({ peeked: '' })
})
