import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import '@quorvel/ui/styles.css'
import { useState, type ReactNode } from 'react'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { drawn, frame } from '../../testing/frames.ts'
import { IssuePeekActionsContext, type RevealIssue } from '../peek/peek-contexts.ts'
import type { IssueColumns } from '../peek/issue-columns.ts'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture, type FixtureOptions } from '../testing/fixture.ts'
import { statusGroupId } from '../grouping/group-ids.ts'
import { ListView } from './list-view.tsx'

const published: { columns: IssueColumns | null; reveal?: RevealIssue } = { columns: null }
function PeekHost({ children }: { children: ReactNode }) {
  const [actions] = useState(() => ({
    open: vi.fn(),
    toggle: vi.fn(),
    close: vi.fn(),
    publishColumns: (columns: IssueColumns | null, reveal?: RevealIssue) =>
      void Object.assign(published, { columns, reveal }),
  }))
  return <IssuePeekActionsContext value={actions}>{children}</IssuePeekActionsContext>
}

/** Creates issues from their id, status and other fields. */
const make = (lines: [id: string, status: string, fields?: Partial<Issue>][]) =>
  lines.map(([id, status, fields], position) =>
    makeIssue({ id, identifier: `LRK-${id}`, title: `Issue ${id}`, status, position, ...fields }),
  )

async function show(options: FixtureOptions, projectId?: string) {
  await page.viewport(1440, 900)
  const fixture = createFixture({ ...options, view: { viewMode: 'list', ...options.view } })
  await render(
    <div style={{ height: 880 }}>
      <FixtureSurface fixture={fixture} view={ListView} host={PeekHost} projectId={projectId} />
    </div>,
  )
  return fixture
}

const row = (id: string) => document.querySelector<HTMLElement>(`[data-peek-target="${id}"]`)!
const group = (status: string) =>
  document.querySelector<HTMLElement>(`[data-drop-zone="${CSS.escape(statusGroupId(status))}"]`)!
const header = (status: string) => group(status).querySelector('[data-slot=issue-group-header]')!
const fold = (status: string) => page.elementLocator(header(status)).getByRole('button', { expanded: true }).click()
const rowsOf = (status: string) =>
  [...group(status).querySelectorAll('[data-peek-target]')].map((each) => each.getAttribute('data-peek-target'))

async function drag(from: Element, to: Element, steps?: number) {
  const [start, end] = [middleOf(from), middleOf(to)]
  await mouse.press(start)
  await mouse.move(start, end, steps)
  await mouse.release(end)
}

const three = make([
  ['a', 'todo'],
  ['b', 'todo'],
  ['c', 'in_progress'],
])

it('tells what there is to an issue, and leaves out what goes without saying', async () => {
  const labels = ['bug', 'sync', 'api', 'design', 'docs'].map((name) => ({ id: name, name, color: '#d64545' }))
  const issues = make([
    ['a', 'todo', { labels, due_date: '2026-11-14', assignee_type: 'member', assignee_id: 'member-1' }],
    ['b', 'todo', { assignee_type: 'member', assignee_id: null, priority: 'high' }],
    ['c', 'done', { parent_issue_id: 'b' }],
    ['d', 'todo', { parent_issue_id: 'b' }],
    ['e', 'todo', { project_id: 'project-2' }],
  ])
  await show({ issues })
  expect(row('a').textContent).toBe('LRK-aIssue abugsyncapi+2Nov 14MH')
  expect(row('b').textContent).toBe('LRK-bIssue b1/2')
  expect(row('e').textContent).toBe('LRK-eIssue e🗺️Dispatch')
})

it('cuts a long label short in a way that its tooltip can tell', async () => {
  const name = 'A label with a name that is far too long for any chip of a row'
  await show({ issues: make([['a', 'todo', { labels: [{ id: 'long', name, color: '#d64545' }] }]]) })
  expect(clipsContent(page.getByText(name).element())).toBe(true)
})

it('leaves out the project on its own page, and creates issues in it', async () => {
  const fixture = await show({ issues: make([['a', 'todo', { project_id: 'project-1' }]]) }, 'project-1')
  expect(row('a').textContent).toBe('LRK-aIssue a')
  await page.elementLocator(header('todo')).getByRole('button', { name: 'Create issue' }).click()
  expect(fixture.created).toEqual([{ status: 'todo', project_id: 'project-1' }])
})

it('folds groups, and walks through the rows of the others', async () => {
  const fixture = await show({ issues: three })
  expect(published.columns).toEqual([['a', 'b', 'c']])
  await fold('todo')
  expect(published.columns).toEqual([['c']])
  expect(rowsOf('todo')).toEqual([])
  expect(header('todo').textContent).toBe('To do2')
  expect(fixture.viewStore.getState().listCollapsedStatuses).toEqual(['todo'])
})

it('ticks all rows of a group, or those that are left, or none', async () => {
  await show({ issues: three })
  const all = page.elementLocator(header('todo')).getByRole('checkbox')
  await page.getByRole('checkbox', { name: 'Select LRK-b' }).click()
  await expect.element(all).toHaveAttribute('aria-checked', 'mixed')
  await all.click()
  expect(row('a').dataset['selected']).toBe('true')
  await all.click()
  expect([row('a'), row('b')].map(({ dataset }) => dataset['selected'])).toEqual(['false', 'false'])
})

it('changes order and status by dragging, also into a folded group', async () => {
  const fixture = await show({ issues: three, view: { listCollapsedStatuses: ['in_progress'] } })
  await drag(row('b'), row('a'))
  await drag(row('a'), header('in_progress'))
  expect(fixture.moves).toEqual([
    { issueId: 'b', position: -1, before_id: null, after_id: 'a' },
    { issueId: 'a', status: 'in_progress', position: 3, before_id: 'c', after_id: null },
  ])
  await expect.poll(() => rowsOf('todo')).toEqual(['b'])
})

it('says in a sorted list why a row cannot be put there by hand', async () => {
  const fixture = await show({ issues: three, view: { sortBy: 'title' } })
  await drag(row('b'), row('a'))
  await expect.element(page.getByText('Choose manual order to arrange issues')).toBeVisible()
  expect(fixture.moves).toEqual([])
})

it('changes a value in its place, without opening or moving the issue', async () => {
  const fixture = await show({ issues: make([['a', 'todo', { due_date: '2026-11-14' }]]) })
  await page.getByRole('button', { name: 'Nov 14' }).click()
  await page.getByRole('option', { name: 'No due date' }).click()
  await expect.poll(() => fixture.find('a')?.due_date).toBeNull()
})

it('keeps the rows and the open picker in place while others change issues', async () => {
  const issues = make([
    ['a', 'todo', { title: 'B', due_date: '2026-11-14' }],
    ['b', 'todo', { title: 'C' }],
  ])
  const fixture = await show({ issues, view: { sortBy: 'title' } })
  await page.getByRole('button', { name: 'Nov 14' }).click()
  const option = page.getByRole('option', { name: 'No due date' })
  await expect.element(option).toBeVisible()
  const top = () => option.element().getBoundingClientRect().top
  const before = top()
  await fixture.server.updateIssue('b', { title: 'A' })
  await fixture.server.updateIssue('a', { status: 'done' })
  await expect.element(page.getByText('A', { exact: true })).toBeVisible()
  await frame()
  expect([rowsOf('todo'), top()]).toEqual([['a', 'b'], before])
  await option.click()
  await expect.poll(() => [rowsOf('todo'), rowsOf('done')]).toEqual([['b'], ['a']])
  expect(fixture.find('a')?.due_date).toBeNull()
})

it('keeps a changed issue that no longer matches the filter in its place for the next press', async () => {
  const fields = { due_date: '2026-11-14', project_id: 'project-1' }
  const issues = make(['first', 'a', 'b', 'c'].map((id) => [id, 'todo', fields]))
  const fixture = await show({ issues, pageSize: 50 }, 'project-1') // issues are loaded by group only if there are pages
  await page.elementLocator(row('b')).getByRole('button', { name: 'Nov 14' }).click()
  await page.getByRole('option', { name: 'No due date' }).click()
  await expect.poll(() => fixture.find('b')?.due_date).toBeNull()
  fixture.change('b', { project_id: 'project-2', status: 'done', title: 'New name' })
  await expect.element(page.getByText('New name')).toBeVisible()
  expect(rowsOf('todo')).toEqual(['first', 'a', 'b', 'c'])
  fixture.change('a', { status: 'done' })
  await expect.poll(() => rowsOf('done')).toEqual(['a'])
  expect(rowsOf('todo')).toEqual(['first', 'b', 'c'])
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => rowsOf('todo')).toEqual(['first', 'c'])
})

it('draws only the rows of a long list that can be seen, from the first frame on and after every jump', async () => {
  await show({ count: 50_000 })
  const drawnRows = () => document.querySelectorAll('[data-peek-target]').length
  expect(drawnRows()).toBeGreaterThan(20)
  expect(drawnRows()).toBeLessThan(60)
  const last = published.columns![0]!.at(-1)!
  published.reveal!(last)
  await expect.poll(() => row(last)).not.toBeNull()
  const { bottom } = row(last).getBoundingClientRect()
  expect(bottom).toBeLessThanOrEqual(880)
  expect(drawnRows()).toBeLessThan(80)
  await fold('backlog')
  await expect.poll(drawnRows).toBeGreaterThan(20)
})

const list = () => document.querySelector<HTMLElement>('[data-tab-scroll-root]')!
const many = (status: string, count: number) =>
  Array.from({ length: count }, (_, n): [string, string] => [`${status}-${n}`, status])

it('keeps the rows that somebody reads in their place while others come and go above them', async () => {
  const fixture = await show({ issues: make([...many('backlog', 60), ...many('todo', 200)]) })
  published.reveal!('todo-100')
  await expect.poll(() => row('todo-100')).not.toBeNull()
  await drawn()
  const read = row('todo-100')
  const { top } = read.getBoundingClientRect()
  const changes: [string, number, number, Partial<Issue>][] = [
    ['todo', 160, 10, { position: -1 }],
    ['todo', 0, 10, { status: 'done' }],
    ['backlog', 0, 10, { status: 'done' }],
    ['backlog', 20, 10, { status: 'todo' }],
  ]
  for (const [status, from, count, fields] of changes) {
    for (let n = from; n < from + count; n++) fixture.change(`${status}-${n}`, fields)
    await drawn()
    await drawn()
    expect(row('todo-100').getBoundingClientRect().top).toBe(top)
  }
})

it('keeps the heading of a group under the pointer when its rows are hidden and shown again', async () => {
  await show({ issues: make([...many('backlog', 20), ...many('todo', 40), ...many('in_progress', 60)]) })
  published.reveal!('todo-39')
  await drawn()
  const { top } = header('todo').getBoundingClientRect()
  const heading = middleOf(header('todo'))
  const press = async () => {
    await mouse.press(heading)
    await mouse.release(heading)
    await drawn()
    expect(header('todo').getBoundingClientRect().top).toBe(top)
  }
  await press()
  expect(rowsOf('todo')).toEqual([])
  await press()
  expect(row('todo-0').getBoundingClientRect().top).toBeGreaterThan(top)
})

it('gives rows that come in with a scroll their controls once it rests, and nothing in them moves', async () => {
  await show({ count: 2000 })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let step = 0; step < 6; step++) {
    list().scrollTop += 300
    await frame()
    await frame()
  }
  const rows = [...document.querySelectorAll('[data-peek-target]')].slice(-20)
  const places = () =>
    rows.flatMap((each) =>
      [...each.querySelectorAll('.truncate, svg, [data-slot=avatar]')].map((part) =>
        part.getBoundingClientRect().toJSON(),
      ),
    )
  const withControls = () => rows.filter((each) => each.querySelector('button'))
  const passing = places()
  expect(withControls()).toEqual([])
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
  await expect.poll(withControls).toHaveLength(20)
  expect(places()).toEqual(passing)
})

it('draws ahead of a scroll in strides, and leaves no gap in either direction', async () => {
  await show({ issues: make(many('backlog', 300)) })
  const lastRows = new Set<Element | undefined>()
  for (const way of [...Array<number>(12).fill(100), ...Array<number>(12).fill(-100)]) {
    list().scrollTop += way
    await drawn()
    const rows = [...document.querySelectorAll('[data-peek-target]')]
    lastRows.add(rows.at(-1))
    expect(rows[0]!.getBoundingClientRect().top).toBeLessThan(60)
    expect(rows.at(-1)!.getBoundingClientRect().bottom).toBeGreaterThan(880 + 300)
  }
  expect(lastRows.size).toBeLessThan(8)
})

it('reads on, and calls no group empty, when all loaded rows have left it', async () => {
  const loadMore = vi.fn()
  const rest = { total: 150, loaded: 0, hasMore: true, isLoading: false, isFetching: false, isError: false }
  const pages = new Map([['todo', { ...rest, loadMore, retry: () => {} }]])
  const Left = (props: Parameters<typeof ListView>[0]) => <ListView {...props} statusPagination={pages} />
  await render(<FixtureSurface fixture={createFixture({ issues: [] })} view={Left} />)
  await expect.poll(() => loadMore).toHaveBeenCalledOnce()
  expect(group('todo').textContent).toBe('To do150')
})

it('offers to read a group again that did not load', async () => {
  const retry = vi.fn()
  const page1 = { total: 4, loaded: 0, hasMore: true, isLoading: false, isFetching: false, isError: true, retry }
  const Broken = (props: Parameters<typeof ListView>[0]) => (
    <ListView {...props} statusPagination={new Map([['todo', { ...page1, loadMore: () => {} }]])} />
  )
  await render(<FixtureSurface fixture={createFixture({ issues: [] })} view={Broken} />)
  await page.getByRole('button', { name: 'Could not load. Try again' }).click()
  expect(retry).toHaveBeenCalledOnce()
  expect(group('backlog').textContent).toContain('No issues with this status')
})
