/*
 * Tests the issue table in a real browser, with a fixture in place of the server. Most tests call
 * `show`, which renders the table and waits for its first rows, then act with the mouse and keys
 * and read the result from the document, the view store or the calls to the server. Expectations
 * that poll wait for reads and renders; those that don't poll check that something is already true
 * at that moment. That difference is often the point of a test, so an added poll can make it prove
 * less.
 */
import '@quorvel/ui/styles.css'
import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import type { ComponentType, ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { IssueContextMenuProvider } from '../menu/issue-context-menu-provider.tsx'
import { useIssueOpeningStore } from '../peek/issue-opening-store.ts'
import { IssuePeekHost } from '../peek/issue-peek-host.tsx'
import { walkedView } from '../surface/cursor/walked-view.test-support.tsx'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { createFixture, type FixtureOptions } from '../testing/fixture.ts'
import { TableView } from './table-view.tsx'

// Puts back what `vi.spyOn` replaced, even when a test fails halfway.
afterEach(() => vi.restoreAllMocks())

const Host = ({ children }: { children: ReactNode }) => (
  <IssueContextMenuProvider>
    <IssuePeekHost>{children}</IssuePeekHost>
  </IssueContextMenuProvider>
)

/**
 * Resolves once at least one title is drawn, so it can't be used for a table that is meant to be
 * empty. The result is the fixture with `reopen` added.
 */
async function show(options: FixtureOptions, view: Partial<IssueViewState> = {}) {
  // The mouse can only reach elements inside the window.
  await page.viewport(1400, 700)
  // `view` is spread last, so a test can override the view mode too.
  const fixture = createFixture({ ...options, view: { viewMode: 'table', ...view } })
  // The fixed size fits into the window set above and limits the height of the table, so that it
  // has to scroll inside itself.
  const surface = (Shown: ComponentType<SurfaceViewProps>) => (
    <div style={{ height: 600, width: 1200, display: 'flex', flexDirection: 'column' }}>
      <FixtureSurface fixture={fixture} view={Shown} host={Host} />
    </div>
  )
  const { rerender } = await render(surface(TableView))
  await expect.poll(titles).not.toEqual([])
  // Swaps the table for a view that draws nothing and back again, while the surface and its
  // fixture stay. The check in between proves that the table was really gone. It doesn't wait for
  // rows afterwards, so a test can look at the first thing that is drawn.
  const reopen = async () => {
    await rerender(surface(() => null))
    expect(titles()).toEqual([])
    await rerender(surface(TableView))
  }
  return { ...fixture, reopen }
}

/**
 * Finds the issue rows that are in the document now. Rows far outside the visible part aren't
 * drawn, so in a long table this is a part of them, and an index counts from the first drawn row.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('[data-peek-target]')]
const titles = () => rows().map((row) => row.querySelector('a')?.textContent ?? '')
/**
 * Leaves out heads without text, so that the title comes first in the result.
 */
const heads = () => [...document.querySelectorAll('th')].map((head) => head.textContent).filter(Boolean)
/** How far to the right of the pinned columns an element starts, in pixels. Negative if they cover it. */
const distanceFromPinnedColumns = (element: Element) =>
  element.getBoundingClientRect().left - document.querySelector('[data-pinned-edge]')!.getBoundingClientRect().right
/**
 * Makes issues whose id is also their title, numbered by their place in the list. `tree(['a'],
 * ['a1', 'a'])` gives "a" as X-0 without a parent and "a1" as X-1 below "a". Pass undefined as the
 * parent to set fields on an issue at the top level.
 */
const tree = (...names: [id: string, parent?: string, fields?: Partial<Issue>][]) =>
  names.map(([id, parent_issue_id = null, fields], position) =>
    makeIssue({ id, title: id, identifier: `X-${position}`, position, parent_issue_id, ...fields }),
  )

it('shows sub-issues below their parents, hides them, and can do without the tree', async () => {
  const { viewStore } = await show({ issues: tree(['a'], ['a1', 'a'], ['a11', 'a1'], ['b']) })
  await expect.poll(titles).toEqual(['a', 'a1', 'a11', 'b'])
  // Both "a" and "a1" have children and so a button each; the first one belongs to "a". Folding it
  // must hide "a11" as well, although that is a child of "a1".
  await page.getByRole('button', { name: 'Show or hide sub-issues' }).first().click()
  expect(titles()).toEqual(['a', 'b'])
  expect(viewStore.getState().tableCollapsedParents).toEqual(['a'])
  viewStore.getState().toggleTableHierarchy()
  // Sorted before comparing, because this step is about which issues are shown without the tree,
  // not about their order.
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
  // A folded group is stored as the field and its value, joined by a colon.
  expect(viewStore.getState().tableCollapsedGroups).toEqual(['status:todo'])
})

it('keeps an issue in its place after a change by its context menu, so that the next right-click reaches it again', async () => {
  await show({ issues: tree(['a'], ['b'], ['c'], ['d', undefined, { status: 'done' }]) }, { tableGrouping: 'status' })
  await expect.poll(titles).toEqual(['a', 'b', 'c', 'd'])
  await page.getByRole('link', { name: 'b', exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Status' }).click()
  await page.getByRole('menuitem', { name: 'Done' }).click()
  // Waits until the change has reached the groups: "d" was alone in Done, and "b" makes it two.
  // Without this wait, the next check could pass just because nothing had happened yet.
  await expect.poll(() => document.querySelector('tbody')!.textContent).toContain('Done2') // the group's new count
  expect(titles()).toEqual(['a', 'b', 'c', 'd'])
  await userEvent.keyboard('{Escape}')
  // Closing the menu lets the row go: "b" leaves its place between "a" and "c" and joins "d" in
  // the other group.
  await expect.poll(titles).toEqual(['a', 'c', 'b', 'd'])
})

it('shows the new values of a changed issue that no longer matches the search, until it leaves', async () => {
  const { change, server } = await show({ issues: tree(['open 1'], ['open 2']) })
  await page.getByRole('textbox', { name: 'Search issues' }).fill('open')
  // The server answers the change of priority with a new title as well. "solved" doesn't contain
  // "open", so the issue stops matching the search while its menu is still open.
  vi.spyOn(server, 'updateIssue').mockImplementation(async (id, fields) => change(id, { ...fields, title: 'solved' }))
  await page.getByRole('link', { name: 'open 1' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Priority' }).click()
  await page.getByRole('menuitem', { name: 'High' }).click()
  await expect.poll(titles).toEqual(['solved', 'open 2'])
  expect(rows()[0]!.textContent).toContain('High')
  // Closing the menu ends the row's stay, and the search applies to it again.
  await userEvent.keyboard('{Escape}')
  await expect.poll(titles).toEqual(['open 2'])
})

it('has the same rows at once when it is opened again', async () => {
  const issues = tree(['a', undefined, { status: 'todo' }], ['a1', 'a'], ['b', undefined, { status: 'done' }])
  const { reopen } = await show({ issues }, { tableGrouping: 'status' })
  await expect.poll(titles).toEqual(['a', 'a1', 'b'])
  await reopen()
  // Not polled on purpose: the rows must be there in the first render, not after another read.
  expect(titles()).toEqual(['a', 'a1', 'b'])
})

it('scrolls until the pinned columns no longer cover what Tab focuses, even if the table was not scrolled before', async () => {
  await show({ issues: tree(['a']) }, { tableColumns: ['title', 'status', 'priority'].map((key) => ({ key })) })
  const scroller = document.querySelector('table')!.parentElement!
  // Makes the table too narrow for its columns, so that the pinned ones can cover others.
  scroller.parentElement!.style.width = '580px'
  page.getByRole('button', { name: 'Status', exact: true }).element().focus()
  await userEvent.keyboard('{Tab}')
  // The shadow beside the pinned columns tells that the table has been scrolled sideways.
  await expect.poll(() => document.querySelector('[data-slot=pinned-shadow]')).not.toBeNull()
  // Positive means that the focused element starts to the right of the pinned columns: with their
  // edge at 400 and the element at 410, the distance is 10.
  expect(distanceFromPinnedColumns(document.activeElement!)).toBeGreaterThan(0)
})

it('renames an issue where it stands, and only when the name is another one', async () => {
  const { find, server } = await show({ issues: tree(['Old name']) })
  const update = vi.spyOn(server, 'updateIssue')
  // Opens the editor and fills in the text, but doesn't finish the edit. Each caller does that in
  // its own way, with Escape, Enter or a click elsewhere.
  const rename = async (text: string) => {
    await page.getByRole('link', { name: 'Old name' }).hover()
    await page.getByRole('button', { name: 'Rename' }).click()
    await userEvent.fill(document.querySelector<HTMLInputElement>('tbody input')!, text)
  }
  await rename('Thrown away')
  await userEvent.keyboard('{Escape}')
  // Spaces around a name don't count, so this is the old name again, and the blank one below is no
  // name at all. Neither may reach the server.
  await rename('  Old name ')
  await userEvent.keyboard('{Enter}')
  await rename(' ')
  await userEvent.keyboard('{Enter}')
  expect(update).not.toHaveBeenCalled()
  await rename('New name')
  // Takes the focus away from the title's field, which saves the name just as Enter does.
  await page.getByRole('textbox', { name: 'Search issues' }).click()
  // Looks the issue up by its id, which is still "Old name" after the title has changed.
  await expect.poll(() => find('Old name')?.title).toBe('New name')
  expect(update).toHaveBeenCalledTimes(1)
})

it('stays scrolled sideways while a title is edited, until Tab focuses something that the pinned columns cover', async () => {
  const tableColumns = [
    'title',
    'status',
    'priority',
    'assignee',
    'labels',
    'project',
    'start_date',
    'due_date',
    'created_at',
  ]
  await show({ issues: tree(['Old name']) }, { tableColumns: tableColumns.map((key) => ({ key })) })
  const scroller = document.querySelector('table')!.parentElement!
  scroller.scrollLeft = 200
  await expect.poll(() => document.querySelector('[data-slot=pinned-shadow]')).not.toBeNull()
  await page.getByRole('link', { name: 'Old name' }).hover()
  await page.getByRole('button', { name: 'Rename' }).click()
  await userEvent.keyboard('New name')
  // The title is pinned and therefore visible at any scroll offset, so typing in it must not move
  // the other columns.
  expect(scroller.scrollLeft).toBe(200)
  await userEvent.keyboard('{Tab}')
  expect(distanceFromPinnedColumns(document.activeElement!)).toBeGreaterThan(0)
})

it('sends the title that was edited, so that the server can refuse to overwrite a newer one', async () => {
  const { change, server, viewStore } = await show({ issues: tree(['Old name'], ['Other']) })
  const update = vi.spyOn(server, 'updateIssue')
  await page.getByRole('link', { name: 'Old name' }).hover()
  await page.getByRole('button', { name: 'Rename' }).click()
  // Typing replaces the old title as a whole, because the request below contains nothing but this
  // text.
  await userEvent.keyboard('My name')
  // Someone else's change arrives on the server while the title is still being edited here.
  change('Old name', { title: 'Their name' })
  change('Other', { title: 'Another' })
  // Changing the order refetches the issues.
  viewStore.getState().setSortBy('title')
  // The new title of the other issue shows that the refetched data has arrived, so the edit now
  // ends on top of newer data.
  await expect.poll(titles).toContain('Another')
  await userEvent.keyboard('{Enter}')
  // `title_base` is the title that the edit started from, not "Their name", which was fetched in
  // the meantime. Sending the newer one would hide the conflict from the server.
  await expect.poll(() => update.mock.calls).toEqual([['Old name', { title: 'My name', title_base: 'Old name' }]])
})

it('moves, hides, widens and sorts columns, but the title stays', async () => {
  const { viewStore } = await show({ count: 20 })
  const keys = () => viewStore.getState().tableColumns.map(({ key }) => key)
  expect(heads().slice(0, 3)).toEqual(['Title', 'Status', 'Priority'])
  document.querySelector<HTMLElement>('[aria-label="Move the column “Status”"]')!.focus()
  // The arrow key moves the column whose grip has the focus by one place.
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
  const width = edge.closest('th')!.getBoundingClientRect().width
  edge.focus()
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{ArrowLeft}')
  const stored = () => viewStore.getState().tableColumns.find(({ key }) => key === 'priority')?.width
  // The step with Shift goes right and the plain one goes back left, which leaves 12 pixels more:
  // a width of 120 is stored as 132. The measured width is rounded because it can have a fraction.
  await expect.poll(stored).toBe(Math.round(width) + 12)
})

it('takes columns by their grips and edges with the mouse', async () => {
  const { viewStore } = await show({ count: 20 })
  const column = (key: string) => viewStore.getState().tableColumns.find((each) => each.key === key)
  const head = (key: string) => document.querySelector<HTMLElement>(`th[data-column-id=${key}]`)!
  const drag = async (handle: Element, to: { x: number; y: number }) => {
    const from = middleOf(handle)
    await mouse.press(from)
    await mouse.move(from, to)
    await mouse.release(to)
  }
  const grip = head('status').querySelector('[aria-label^="Move the column"]')!
  const label = head('status').querySelector('.truncate')!
  expect(grip.getBoundingClientRect().right).toBeLessThanOrEqual(label.getBoundingClientRect().left)
  // While a column is dragged, keys run no shortcuts, and Escape puts it back.
  await mouse.press(middleOf(grip))
  await mouse.move(middleOf(grip), middleOf(head('priority')))
  // `dispatchEvent` returns false when a listener has prevented the default, so this is true if
  // the drag has claimed the key.
  const isTaken = (key: string) =>
    !document.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  // The keys are sent in this order: the first "c" is swallowed by the drag, Escape is taken and
  // ends it, and the second "c" passes through again.
  expect(['c', 'Escape', 'c'].map(isTaken)).toEqual([true, true, false])
  await mouse.release(middleOf(head('priority')))
  // Letting go over another column after Escape must not move anything.
  expect(heads().slice(0, 3)).toEqual(['Title', 'Status', 'Priority'])

  await drag(grip, middleOf(head('priority')))
  await expect.poll(() => heads().slice(0, 3)).toEqual(['Title', 'Priority', 'Status'])
  // No column can be moved before the title.
  await drag(head('status').querySelector('[aria-label^="Move the column"]')!, middleOf(head('title')))
  // Dropped on the title, the column lands directly after it instead of before it.
  await expect.poll(() => heads().slice(0, 3)).toEqual(['Title', 'Status', 'Priority'])

  const edge = head('priority').querySelector('[role=separator]')!
  const { width } = head('priority').getBoundingClientRect()
  const at = middleOf(edge)
  await drag(edge, { x: at.x + 40, y: at.y })
  // The edge follows the mouse pixel by pixel, so dragging it by 40 turns a width of 120 into 160.
  await expect.poll(() => column('priority')?.width).toBe(Math.round(width) + 40)
  const cell = document.querySelector('td[data-column-id=priority]')!
  // The cells must follow their head in both width and position, or the columns would no longer
  // line up.
  expect(cell.getBoundingClientRect().width).toBe(head('priority').getBoundingClientRect().width)
  expect(cell.getBoundingClientRect().left).toBe(head('priority').getBoundingClientRect().left)
})

it('is walked by keyboard, and opens issues beside itself', async () => {
  await page.viewport(1400, 700)
  useIssueOpeningStore.setState({ openMode: 'peek' })
  const fixture = createFixture({ count: 90, view: { viewMode: 'table', tableHierarchy: false } })
  // Rendered without `show`, because the keyboard cursor comes from the wrapper around the view.
  await render(<FixtureSurface fixture={fixture} view={walkedView(TableView, true)} />)
  await expect.poll(() => rows().length).toBeGreaterThan(10)
  const marked = (mark: string) => rows().findIndex((row) => row.hasAttribute(mark))
  await userEvent.keyboard('j{ArrowDown}jK')
  // The three steps down reach the rows 0, 1 and 2, and the last key goes back up to 1.
  expect(marked('data-cursor')).toBe(1)
  const search = page.getByRole('textbox', { name: 'Search issues' })
  for (const { key, left } of [
    { key: '{Enter}', left: '1' },
    { key: '{Escape}', left: '' },
  ]) {
    await userEvent.fill(search, '1')
    await userEvent.keyboard(key)
    // Once the field has lost the focus, the next keys can reach the table again.
    await expect.element(search).not.toHaveFocus()
    await expect.element(search).toHaveValue(left)
  }
  await expect.poll(() => marked('data-cursor')).toBe(1)
  await userEvent.keyboard(' ')
  await expect.element(page.getByRole('complementary', { name: 'Side peek' })).toBeVisible()
  await expect.poll(() => marked('data-peeked')).toBe(1)
  await userEvent.keyboard('j')
  // The open peek follows the cursor to the next row.
  await expect.poll(() => marked('data-peeked')).toBe(2)
  await userEvent.keyboard('{Escape}')
  // At 36 pixels a row, 40 steps are about 1440 pixels, far more than the table's height, so the
  // table has to scroll along to keep the cursor visible.
  await userEvent.keyboard('j'.repeat(40))
  const row = document.querySelector('[data-cursor]')!.getBoundingClientRect()
  const scroller = document.querySelector('[data-tab-scroll-root]')!.getBoundingClientRect()
  expect(row.top).toBeGreaterThan(scroller.top)
  expect(row.bottom).toBeLessThanOrEqual(scroller.bottom)
})

it('selects a range with Shift, and all that it has read', async () => {
  await show({ issues: tree(['a'], ['b'], ['c'], ['d']) })
  const box = (name: string) => document.querySelector<HTMLElement>(`[role=checkbox][aria-label="${name}"]`)!
  const selected = () =>
    rows()
      .filter(({ dataset }) => dataset['state'] === 'selected')
      .map(({ dataset }) => dataset['peekTarget'])
  await expect.poll(() => box('Select X-3')).toBeInTheDocument()
  box('Select X-3').click()
  // Dispatched by hand because `click()` can't carry the Shift key. The range is taken upwards
  // here, from X-3, which is "d", to X-1, which is "b".
  box('Select X-1').dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey: true }))
  await expect.poll(selected).toEqual(['b', 'c', 'd'])
  const all = box('Select all issues shown')
  // Three of the four issues are selected. The first click on the mixed box completes the
  // selection, and the second one clears it.
  expect(all.ariaChecked).toBe('mixed')
  all.click()
  await expect.poll(selected).toEqual(['a', 'b', 'c', 'd'])
  all.click()
  await expect.poll(selected).toEqual([])
})

it('says what could not be read, and reads it when asked', async () => {
  const fixture = await show({ count: 150 }, { tableHierarchy: false })
  // Kept before the spy replaces it, so that the server can answer again later. The first rows
  // were already read by `show`, so the refusal hits the pages after them.
  const read = fixture.server.listIssueTableRows
  const refuse = vi.spyOn(fixture.server, 'listIssueTableRows').mockRejectedValue(new Error('No'))
  const scroller = document.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  scroller.scrollTop = scroller.scrollHeight
  const retry = page.getByRole('button', { name: 'Could not load more. Try again' })
  await expect.element(retry).toBeVisible()
  refuse.mockImplementation((request: IssueTablePageRequest) => read(request))
  await retry.click()
  // 150 rows of 36 pixels are 5400 pixels, and the head and the padding come on top. Without the
  // missing rows the table would stay below that.
  await expect.poll(() => scroller.scrollHeight).toBeGreaterThan(150 * 36)
})
