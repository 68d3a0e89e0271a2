/*
 * Tests the list, its row menu and the search in a real browser with the real styles, because the
 * results depend on focus, scrolling and layout. `show` supplies the providers and a box of fixed
 * height, while `Rows` and `Search` hold the state that the components leave to their parent.
 * Assertions read the selection and the cursor back from the DOM, and navigation is recorded by
 * one shared mock that is reset before each test.
 */
import '@quorvel/ui/styles.css'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import type { NavigationAdapter } from '../../navigation/navigation-adapter.ts'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { CollectionList, type CollectionListProps } from './collection-list.tsx'
import { CollectionNoMatches } from './collection-page-state.tsx'
import { CollectionRowMenu } from './collection-row-menu.tsx'
import { CollectionSearch } from './collection-search.tsx'

interface Row {
  /**
   * Becomes the end of the row's DOM id, from which `selected` and `cursor` read it back.
   */
  id: string
  isFixed?: boolean
}
/**
 * Row c cannot be selected and sits in the middle, so a range from b to d has to come out as 'bd'.
 */
const rows: Row[] = [{ id: 'a' }, { id: 'b' }, { id: 'c', isFixed: true }, { id: 'd' }, { id: 'e' }]

/**
 * Records where the list navigates to. A new tab is recorded with the prefix 'tab ', so it cannot
 * pass for a normal visit.
 */
const went = vi.fn<(where: string) => void>()
const navigation = {
  push: (path: string) => went(path),
  replace: () => {},
  back: () => {},
  openInNewTab: (path: string) => went(`tab ${path}`),
  pathname: '/acme',
  searchParams: new URLSearchParams(),
  hash: '',
  getShareableUrl: (path: string) => path,
} satisfies NavigationAdapter

// The mock is shared by the whole module, so calls would otherwise carry over into the next test.
// The fixed viewport keeps layouts that depend on the width the same.
beforeEach(async () => {
  went.mockReset()
  await page.viewport(1000, 700)
})

/**
 * The height of 400 px makes the list scroll: with rows of 36 px, only about ten fit below the
 * header. A new `QueryClient` for each call keeps cached data from leaking between tests.
 */
async function show(children: ReactNode) {
  const resources = await loadTexts('en')
  await render(
    <I18nProvider locale="en" resources={resources}>
      <QueryClientProvider client={new QueryClient()}>
        <NavigationProvider value={navigation}>
          <div style={{ height: 400, display: 'flex', flexDirection: 'column' }}>{children}</div>
        </NavigationProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
}

/**
 * `selected` is only the initial selection; after that the state follows `onChange`. The other
 * props are spread last, so a test can replace any of the defaults.
 */
function Rows({ selected = [], ...props }: Partial<CollectionListProps<Row>> & { selected?: string[] }) {
  const [selectedIds, onChange] = useState(new Set(selected))
  return (
    <CollectionList<Row>
      label="Rows"
      columns={[
        { key: 'id', header: 'Name', cell: ({ id }) => <span>Row {id}</span> },
        { key: 'act', interactive: true, cell: ({ id }) => <button type="button">Act {id}</button> },
      ]}
      rows={rows}
      getRowId={({ id }) => id}
      getRowHref={({ id }) => `/acme/${id}`}
      selection={{ selectedIds, onChange, isSelectable: ({ isFixed }) => !isFixed }}
      {...props}
    />
  )
}

/**
 * A locator searches the page when it is used, so it can be created before anything is rendered.
 */
const grid = page.getByRole('grid')
/**
 * Joins the ids in DOM order, not in the order of selection. It sees only rows that are drawn, so
 * an id without a row goes unnoticed.
 */
const selected = () =>
  [...document.querySelectorAll('[role=row][aria-selected=true]')].map((row) => row.id.split('-row-')[1]).join('')
const cursor = () => document.querySelector('[data-cursor]')?.id.split('-row-')[1]

it('is walked, selected in and opened by keyboard', async () => {
  await show(<Rows />)
  // No element has the focus, so this tests the handler for the whole page.
  await userEvent.keyboard('j')
  await expect.element(grid).toHaveFocus()
  expect(cursor()).toBe('a')
  // The plain arrow moves from a to b, then two arrows with Shift extend the range to d. The
  // cursor may pass over c, but c stays unselected.
  await userEvent.keyboard('{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{/Shift}')
  expect([cursor(), selected()]).toEqual(['d', 'bd'])
  // Holding the key selects the row once.
  await userEvent.keyboard('{Home}{x>4/}')
  // Four keydowns that each toggled the row would cancel out and leave 'bd'.
  expect(selected()).toBe('abd')
  await userEvent.keyboard('{Control>}a{/Control}')
  expect(selected()).toBe('abde')
  // Escape works in two steps: the first clears the selection and keeps the cursor, and the one at
  // the end of the test removes the cursor.
  await userEvent.keyboard('{Escape}')
  expect([cursor(), selected()]).toEqual(['a', ''])
  // ArrowDown on the last row stays there, and an Enter held for three keydowns opens the row
  // once.
  await userEvent.keyboard('{End}{ArrowDown}{Enter>3/}')
  expect(went).toHaveBeenCalledExactlyOnceWith('/acme/e')
  await userEvent.keyboard('{Escape}')
  expect(cursor()).toBeUndefined()
})

it('takes J over from a button that has kept the focus', async () => {
  await show(
    <>
      <button type="button">Filter</button>
      <Rows />
    </>,
  )
  // The click leaves the focus on the button. Enter would press it again if J had not moved the
  // focus to the list.
  await page.getByRole('button', { name: 'Filter' }).click()
  await userEvent.keyboard('j')
  expect(cursor()).toBe('a')
  await userEvent.keyboard('j{Enter}')
  expect(went).toHaveBeenCalledWith('/acme/b')
})

it('takes a click for a link, and with Shift for a range while something is selected', async () => {
  await show(<Rows />)
  await page.getByText('Row b').click()
  expect(went).toHaveBeenCalledExactlyOnceWith('/acme/b')
  await page.getByRole('button', { name: 'Act b' }).click()
  // Still the one call from the click on row b: a button in an interactive cell does not open its
  // row.
  expect(went).toHaveBeenCalledOnce()
  // Selects row a, from which the Shift+click then extends the range to d.
  await page.getByRole('checkbox', { name: 'Select row' }).first().click()
  await page.getByText('Row d').click({ modifiers: ['Shift'] })
  expect(selected()).toBe('abd')
  expect(went).toHaveBeenCalledOnce()
})

it('selects all that may be selected, and with the same box nothing, also not what is filtered out', async () => {
  // 'gone' has no row, like a selected row that a filter has since hidden.
  await show(<Rows selected={['a', 'gone']} />)
  const all = page.getByRole('checkbox', { name: 'Select all' })
  await expect.element(all).toHaveAttribute('aria-checked', 'mixed')
  await all.click()
  expect(selected()).toBe('abde')
  await all.click()
  expect(selected()).toBe('')
  // `selected()` cannot see 'gone', so the missing attribute is what shows that the selection is
  // really empty.
  await expect.element(grid).not.toHaveAttribute('data-selecting')
})

it.each([
  { what: 'no groups', groups: [], shows: 'Nothing here' },
  { what: 'an empty group', groups: [{ key: 'g', label: 'Paused', rows: [] }], shows: 'Paused' },
])('shows "$shows" with $what', async ({ groups, shows }) => {
  await show(<Rows groups={groups} empty={<p>Nothing here</p>} />)
  await expect.element(page.getByText(shows)).toBeVisible()
  // Also checks that the message for an empty list does not appear beside the heading of an empty
  // group.
  expect(page.getByText('Nothing here').elements()).toHaveLength(groups.length === 0 ? 1 : 0)
})

/**
 * Ids count from 0, so the last of 81 rows is 'Row 80'.
 */
const many = (count: number) => Array.from({ length: count }, (_, index) => ({ id: String(index) }))
const drawn = () => document.querySelectorAll('[data-slot=collection-row]').length

it.each([
  { items: 80, loading: false, shown: 80 },
  { items: 81, loading: true, shown: 0 },
])('draws $shown of $items rows, loading: $loading', async ({ items, loading, shown }) => {
  await show(<Rows rows={many(items)} loading={loading} />)
  await expect.element(grid).toBeVisible()
  expect(drawn()).toBe(shown)
})

it('draws of a longer list only what is on show, and reaches its ends clear of the header', async () => {
  await show(<Rows rows={many(81)} />)
  await expect.element(grid).toBeVisible()
  // About ten rows fit into the box, so a limit of 40 leaves room for some drawn outside the
  // visible part.
  expect(drawn()).toBeLessThan(40)
  // Without a cursor, K starts at the last row, as J starts at the first.
  await userEvent.keyboard('k')
  await expect.element(page.getByText('Row 80')).toBeInViewport({ ratio: 1 })
  await userEvent.keyboard('{Home}')
  const edges = (slot: string) => document.querySelector(`[data-slot=${slot}]`)!.getBoundingClientRect()
  await expect.element(page.getByText('Row 0', { exact: true })).toBeVisible()
  // The first row must not end up beneath the sticky header. The tolerance of one pixel allows for
  // rounding, and polling gives the scroll time to settle.
  await expect.poll(() => edges('collection-row').top - edges('collection-header').bottom).toBeGreaterThan(-1)
})

it('opens a row’s menu at the pointer, keeps it when the pointer crosses its button, and opens it there and by key too', async () => {
  const menu = () => (
    <CollectionRowMenu>
      <DropdownMenuItem>Archive</DropdownMenuItem>
    </CollectionRowMenu>
  )
  await show(<Rows rowMenu={menu} />)
  // The header is a row too, at index 0, so index 2 is row b.
  const row = page.getByRole('row').nth(2)
  await row.click({ button: 'right', position: { x: 200, y: 10 } })
  const archive = page.getByRole('menuitem', { name: 'Archive' })
  await expect.element(archive).toBeVisible()
  const place = archive.element().closest('[role=menu]')!.getBoundingClientRect()
  // The menu's left edge should be near the pointer, which is 200 px from the left edge of the
  // row.
  expect(Math.abs(place.left - (row.element().getBoundingClientRect().left + 200))).toBeLessThan(8)
  const button = row.element().querySelector('[data-collection-row-menu]')!
  for (const type of ['pointerenter', 'mouseenter', 'mouseover', 'pointerleave', 'mouseleave', 'mouseout'])
    button.dispatchEvent(new MouseEvent(type, { bubbles: true }))
  // Gives a delayed close the time to happen; checking at once could miss it.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await expect.element(archive).toBeVisible()

  await userEvent.keyboard('{Escape}')
  await expect.element(archive).not.toBeInTheDocument()
  await row.hover()
  await page.elementLocator(row.element().querySelector('[data-collection-row-menu]')!).click()
  await expect.element(page.getByRole('menu')).toHaveFocus()

  await userEvent.keyboard('{Escape}')
  await expect.element(archive).not.toBeInTheDocument()
  grid.element().focus()
  // The key opens the menu of the row with the cursor, here a, although the earlier menus belonged
  // to b.
  await userEvent.keyboard('{Home}{ContextMenu}')
  await expect.element(page.getByRole('menu')).toHaveFocus()
  expect(document.querySelector('[data-menu-open]')?.id).toMatch(/-row-a$/)
  await userEvent.keyboard('{Escape}')
  await expect.poll(cursor).toBe('a')
  expect(went).not.toHaveBeenCalled()
})

/**
 * `query` is only the initial text. The message for no matches follows the search in the DOM, so
 * `last()` looks for its clear button and `first()` for the one in the field.
 */
function Search({ query = '' }) {
  const [value, setValue] = useState(query)
  return (
    <>
      <CollectionSearch label="Find rows" value={value} onChange={setValue} />
      <input aria-label="Elsewhere" />
      <CollectionNoMatches title="None" hasSearch={value !== ''} onReset={() => setValue('')} />
    </>
  )
}

it('searches from anywhere with "/", Enter leads to the results, and Escape empties and folds the field', async () => {
  await show(<Search />)
  const field = page.getByRole('textbox', { name: 'Find rows' })
  // While another field has the focus, the slash must be typed there and must not open the search.
  await page.getByLabelText('Elsewhere').click()
  await userEvent.keyboard('/')
  await expect.element(page.getByLabelText('Elsewhere')).toHaveValue('/')
  await expect.element(field).not.toBeInTheDocument()
  ;(document.activeElement as HTMLElement).blur()
  // The slash only opens the field; the letters after it go into the field as the query.
  await userEvent.keyboard('/queue')
  await expect.element(field).toHaveValue('queue')
  await expect.element(page.getByRole('button', { name: 'Clear search' }).last()).toBeVisible()
  await userEvent.keyboard('{Enter}')
  // Enter gives up the focus but keeps the query, so the keyboard is free for the list.
  expect(document.activeElement).toBe(document.body)
  await expect.element(field).toHaveValue('queue')
  await userEvent.keyboard('/{Escape}')
  await expect.element(field).not.toBeInTheDocument()
  expect(document.activeElement).toBe(document.body)
})

it('shows a kept query at once, and gives the focus to the folded search when it is cleared', async () => {
  await show(<Search query="queue" />)
  await expect.element(page.getByRole('textbox', { name: 'Find rows' })).toHaveValue('queue')
  await page.getByRole('button', { name: 'Clear search' }).first().click()
  // The folded search is a button with the same name as the field. It takes the focus, which would
  // otherwise be lost along with the removed clear button.
  await expect.element(page.getByRole('button', { name: 'Find rows' })).toHaveFocus()
})

it('draws its focus ring for the keyboard only', async () => {
  await show(<Rows />)
  const outline = () => getComputedStyle(grid.element()).outlineStyle
  await userEvent.tab()
  await expect.element(grid).toHaveFocus()
  expect(outline()).toBe('solid')
  // A click on a checkbox passes the focus to the grid, but as it came from the pointer, no ring
  // may appear.
  await page.getByRole('checkbox', { name: 'Select row' }).first().click()
  await expect.element(grid).toHaveFocus()
  expect(outline()).toBe('none')
})
