/*
 * Drives the filter menu in a browser page by keyboard and pointer, and checks both the view store
 * and what is shown. Each test gets a new store from `open`, which renders the menu with a fake
 * property server, opens it and returns the store for later reads. The tests cover the way of the
 * focus between search fields, items and submenus, the values and operators that are committed,
 * the reset to a view's baseline, and the change between simple filters and rules.
 */
import '@quorvel/ui/styles.css'
import { baselineFromQuery } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter, IssueViewState, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { viewStoreSlice } from '@quorvel/core/issues/stores/view-store-slice.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { CollectionFilterButton } from '../../../layout/collection-list/collection-header-buttons.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createStore } from 'zustand'
import { show as showInWorkspace } from '../../pickers/pickers.test-support.tsx'
import { ViewStoreProvider } from '../../surface/context/view-store.tsx'
import { IssueFilterMenu, type IssueFilterMenuProps } from './issue-filter-menu.tsx'

/**
 * Each property is spread last, so it could replace the shared empty config and icon. The type of
 * Hologram is one that the menu is expected to leave out.
 */
const properties = [
  { id: 'effort', name: 'Effort', type: 'number' },
  { id: 'note', name: 'Note', type: 'text' },
  { id: 'sealed', name: 'Sealed', type: 'checkbox' },
  { id: 'future', name: 'Hologram', type: 'hologram' },
].map((property) => ({ config: { options: [] }, icon: '', ...property }))

/**
 * Two of the issues have high priority, which gives the 2 in "High2" below. Only the second has a
 * value for sealed, and only the third has one for effort.
 */
const issues = [
  makeIssue({ priority: 'high', assignee_type: 'member', assignee_id: 'mira' }),
  makeIssue({ priority: 'high', properties: { sealed: false } }),
  makeIssue({ priority: 'low', properties: { effort: 4 } }),
]

beforeEach(() => page.viewport(1280, 800))

/**
 * Returns once the menu's search field has the focus, so the keys that a test sends next arrive
 * there. The given props come after the defaults and can replace them.
 */
async function open(state: Partial<IssueViewState> = {}, props: Partial<IssueFilterMenuProps> = {}) {
  // The overrides come last, so they replace the slice's initial values while its actions stay in
  // place.
  const store = createStore<IssueViewStoreState>()((...all) => ({ ...viewStoreSlice(...all), ...state }))
  await showInWorkspace(
    <ViewStoreProvider store={store}>
      <IssueFilterMenu trigger={<CollectionFilterButton />} align="start" scopedIssues={issues} {...props} />
    </ViewStoreProvider>,
    { server: { listProperties: async () => ({ properties }) } },
  )
  await page.getByRole('button', { name: 'Filter' }).click()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  return store
}
/**
 * These give locators and not elements. They are looked up again at each use, so they outlast a
 * render and can name items that are not mounted yet.
 */
const item = (name: string | RegExp) => page.getByRole('menuitem', { name })
const value = (name: string | RegExp) => page.getByRole('menuitemcheckbox', { name })

it('filters by several values by keyboard, and keeps sections in place until it opens again', async () => {
  const store = await open()
  // Starting in the search field, the two presses end on Priority. The right arrow opens its
  // submenu, where the focus lands on the operator and not on a value.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}')
  await expect.element(page.getByRole('menuitemradio', { name: 'is', exact: true })).toHaveFocus()
  await expect.element(value(/High/)).toHaveTextContent('High2')
  // From "is", the first press leads to "is not" and the second to Urgent. Enter selects without
  // closing the submenu, so one more press and Enter add High.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}{ArrowDown}{Enter}')
  expect(store.getState().priorityFilters).toEqual(['urgent', 'high'])
  await page.getByRole('menuitemradio', { name: 'is not' }).click()
  expect(store.getState()).toMatchObject({ negatedFilters: ['priority'], priorityFilters: ['urgent', 'high'] })
  await expect.element(item('Priority is not Urgent, High')).toBeVisible()
  expect(page.getByText('Active').elements()).toHaveLength(0)
  // The first Escape closes the submenu and the second one the menu. The Active group appears only
  // after the menu is opened again.
  await userEvent.keyboard('{Escape}{Escape}')
  await page.getByRole('button', { name: 'Filter' }).click()
  await expect.element(page.getByRole('group', { name: 'Active' })).toHaveTextContent('Priority')
  await item('Reset filters').click()
  expect(store.getState().priorityFilters).toEqual([])
})

it('finds people in a submenu, and comes back to its operator with the arrow keys', async () => {
  const store = await open()
  await item('Assignee').click()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('priya{Enter}')
  expect(store.getState().assigneeFilters).toEqual([{ type: 'member', id: 'priya' }])
  // The next name replaces the last one.
  await userEvent.keyboard('unassi')
  await page.getByRole('option', { name: 'Unassigned' }).click()
  expect(store.getState().includeNoAssignee).toBe(true)
  await page.getByRole('combobox').click()
  // The up arrow leaves the field only while no option or the first one is marked, so the text is
  // cleared before it is pressed.
  await userEvent.clear(page.getByRole('combobox'))
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(page.getByRole('menuitemradio', { name: 'is not' })).toHaveFocus()
  // Enter negates the filter and leaves the submenu open. "is not" is the last menu item above the
  // list, so the down arrow goes from there back into the search field.
  await userEvent.keyboard('{Enter}{ArrowDown}')
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  expect(store.getState().negatedFilters).toEqual(['assignee'])
})

it('takes letters where the person looks, while the pointer has given the focus to an item', async () => {
  const store = await open()
  await item('Assignee').click()
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  // Hovering the parent item takes the focus out of the submenu's search field while the submenu
  // stays open. The letters typed next must still reach that field.
  await item('Assignee').hover({ position: { x: 20, y: 8 } })
  await expect.element(item('Assignee')).toHaveFocus()
  await userEvent.keyboard('priya{Enter}')
  expect(store.getState().assigneeFilters).toEqual([{ type: 'member', id: 'priya' }])
  // A submenu without a search field finds its items by their first letters.
  await item('Priority').click()
  await expect.element(value(/High/)).toBeVisible()
  await userEvent.keyboard('hi{Enter}')
  expect(store.getState().priorityFilters).toEqual(['high'])
  await userEvent.keyboard('{Escape}')

  await page.getByRole('textbox').click()
  await userEvent.keyboard('urg')
  // The click also leaves the pointer at this place, where the next search will put the Label
  // field.
  await value(/Urgent/).click()
  // The first letter puts a field under the resting pointer, whose submenu must not open.
  await userEvent.keyboard('l')
  await expect.element(item('Label')).toBeVisible()
  // A submenu that stays closed gives no event to wait for, so the test lets a fixed time pass. If
  // the submenu had opened, "ow" could land in it instead of completing "low".
  await new Promise((resolve) => setTimeout(resolve, 300))
  await userEvent.keyboard('ow{Enter}')
  // The values stand in the order in which they were chosen, the first one coming from the submenu
  // above.
  expect(store.getState().priorityFilters).toEqual(['high', 'urgent', 'low'])
})

it('leaves the arrow keys to an input method that is composing a search', async () => {
  await open()
  await item('Assignee').click()
  const search = page.getByRole('combobox')
  await expect.element(search).toHaveFocus()
  const arrowUp = { key: 'ArrowUp', isComposing: true, bubbles: true, cancelable: true }
  // dispatchEvent returns false if a handler cancels a cancelable event. The result true therefore
  // shows that the menu left the key to the input method.
  expect(search.element().dispatchEvent(new KeyboardEvent('keydown', arrowUp))).toBe(true)
  await expect.element(search).toHaveFocus()
})

it.each(['{Enter}', ' '])('searches at once when it is opened with the key "%s"', async (key) => {
  await open()
  // The helper opens the menu with a click. Closing it gives the focus back to the button, so the
  // key under test can open it again.
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Filter' })).toHaveFocus()
  await userEvent.keyboard(key)
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('urg')
  await expect.element(page.getByRole('textbox')).toHaveValue('urg')
})

it.each(['{ArrowRight}', '{Enter}', ' '])(
  'searches a submenu at once when it is opened with the key "%s"',
  async (key) => {
    const store = await open()
    ;(item('Assignee').element() as HTMLElement).focus()
    // The opening key and the letters are sent together, with no wait in between, so letters typed
    // right after the opening must also end up in the search field.
    await userEvent.keyboard(`${key}priya{Enter}`)
    await expect.element(page.getByRole('combobox')).toHaveValue('priya')
    expect(store.getState().assigneeFilters).toEqual([{ type: 'member', id: 'priya' }])
    // With text in the field the left arrow belongs to the caret and must not close the submenu.
    // In the empty field of the next test, the same key does close it.
    await userEvent.keyboard('{ArrowLeft}')
    await expect.element(page.getByRole('combobox')).toHaveValue('priya')
    await userEvent.keyboard('{Escape}')
    await expect.element(page.getByRole('combobox')).not.toBeInTheDocument()
  },
)

it('goes in and out of a submenu with a search by the arrow keys', async () => {
  await open()
  // The menu's own search has no submenu to leave, so the focus has to stay where it is.
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  ;(item('Assignee').element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(page.getByRole('combobox')).not.toBeInTheDocument()
  await expect.element(item('Assignee')).toHaveFocus()
})

it('commits a typed value on Enter, under the operator that was chosen before', async () => {
  const store = await open()
  expect(item('Hologram').elements()).toHaveLength(0)
  await item('Effort').click()
  await page.getByText('>', { exact: true }).click()
  // Choosing an operator alone adds no filter. It is kept until a value is committed with it.
  expect(store.getState().propertyFilters).toEqual({})
  const box = page.getByRole('spinbutton')
  await box.fill('3')
  await userEvent.keyboard('{Enter}')
  expect(store.getState().propertyFilters).toEqual({ effort: [{ op: 'gt', value: '3' }] })
  await box.fill('5')
  // Choosing None adds its entry beside the committed 3. The 5 was only typed, so it stays out of
  // the filter.
  await value('None').click()
  expect(store.getState().propertyFilters).toEqual({ effort: [{ op: 'gt', value: '3' }, '__none__'] })
  await box.fill('')
  // Committing the empty box removes the condition with the value 3 and leaves the None entry
  // alone.
  await userEvent.keyboard('{Enter}')
  expect(store.getState().propertyFilters).toEqual({ effort: ['__none__'] })
})

it('keeps a day that is pressed as the first and the last one', async () => {
  const onDateFilterChange = vi.fn<(filter: IssueDateFilter | null) => void>()
  await open({}, { dateFilter: null, onDateFilterChange })
  await item('Created or updated').click()
  await page.getByText('Choose days…').click()
  // Which date the tenth button stands for does not matter, as only the two ends of the range are
  // compared.
  const day = page.getByRole('gridcell').getByRole('button').nth(9)
  await day.click()
  // The second press ends the range on the day that began it, which makes a range of one day.
  await day.click()
  await page.getByRole('button', { name: 'Apply' }).click()
  const [filter] = onDateFilterChange.mock.lastCall!
  expect(filter?.from).toBe(filter?.to)
})

it('finds fields and values by name', async () => {
  // The operator is negated before the filter has a value, so the search result has to show "is
  // not" already.
  const store = await open({ negatedFilters: ['priority'] })
  await userEvent.keyboard('urg')
  await value(/Priority.*is not.*Urgent/).click()
  expect(store.getState().priorityFilters).toEqual(['urgent'])
  await page.getByRole('textbox').fill('hi')
  await expect.element(value(/High/)).toBeVisible()
  await userEvent.keyboard('{Enter}')
  expect(store.getState().priorityFilters).toEqual(['urgent', 'high'])
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await page.getByRole('textbox').fill('creat')
  await expect.element(item('Creator')).toBeVisible()
  // On a value Enter selects it, but on a field it opens the submenu, whose search then takes the
  // focus.
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('textbox').fill('xyz')
  await expect.element(page.getByText('No matches')).toBeVisible()
})

it('moves from the chosen value to the next one when the down arrow is pressed', async () => {
  const store = await open()
  await userEvent.keyboard('priya')
  await expect.element(value(/Creator.*Priya/)).toBeVisible()
  // Priya is found once as assignee and once as creator. After the first is chosen, the down arrow
  // must go on from it to the second and not start at the top again.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}')
  const priya = [{ type: 'member', id: 'priya' }]
  expect(store.getState()).toMatchObject({ assigneeFilters: priya, creatorFilters: priya })
})

it('leaves what defines a built-in view, and resets to it', async () => {
  // The relation belongs to the view, while the unread filter was added on top. Resetting must
  // keep the first and remove the second.
  const viewBaseline = baselineFromQuery({ relationFilters: ['subscribed'] })
  const store = await open({ relationFilters: ['subscribed'], unreadFilter: true }, { viewBaseline })
  await item('Relation').click()
  await expect.element(value('Created by me')).toHaveAttribute('aria-disabled', 'true')
  await expect.element(value('Created by me')).toHaveAttribute('title', 'Set by this view')
  await item('Reset filters').click()
  expect(store.getState()).toMatchObject({ relationFilters: ['subscribed'], unreadFilter: false })
})

it('asks the server for the counts of the submenu that is open', async () => {
  const onTableFacetChange = vi.fn<NonNullable<IssueFilterMenuProps['onTableFacetChange']>>()
  await open({}, { onTableFacetChange, facetCountsExact: false })
  await item('Priority').click()
  // One submenu closes while another opens, so the last call must be the one for the submenu that
  // is now open.
  await item('Sealed').click()
  await vi.waitFor(() =>
    expect(onTableFacetChange).toHaveBeenLastCalledWith({ kind: 'property', property_id: 'sealed' }),
  )
  await userEvent.keyboard('{Escape}{Escape}')
  await vi.waitFor(() => expect(onTableFacetChange).toHaveBeenLastCalledWith(null))
})

it('turns filters into rules and back, without popping the menu open', async () => {
  const onOpenChange = vi.fn<(open: boolean) => void>()
  const store = await open({ priorityFilters: ['high'], negatedFilters: ['priority'] }, { onOpenChange })
  await item('Use rules…').click()
  const panel = page.getByRole('dialog')
  await expect.element(panel.getByRole('combobox', { name: 'Field' })).toHaveTextContent('Priority')
  await panel.getByRole('button', { name: 'Add group' }).click()
  await item('Effort').click()
  await panel.getByRole('spinbutton').fill('3')
  await userEvent.keyboard('{Enter}')
  const toSimple = panel.getByRole('button', { name: 'Back to simple filters' })
  // A group cannot be expressed as simple filters, so the way back stays disabled until the group
  // is deleted.
  await expect.element(toSimple).toBeDisabled()
  const tree = store.getState().advancedFilter!
  expect(tree.children[1]).toMatchObject({ match: 'any', children: [{ field: 'property:effort', values: ['3'] }] })
  // Index 0 is the button of the priority rule, and index 1 that of the group.
  await panel.getByRole('button', { name: 'More actions' }).nth(1).click()
  await item('Delete group').click()
  await toSimple.click()
  expect(store.getState()).toMatchObject({
    advancedFilter: null,
    priorityFilters: ['high'],
    negatedFilters: ['priority'],
  })
  await expect.element(panel).not.toBeInTheDocument()
  expect(onOpenChange).toHaveBeenLastCalledWith(false)
  // The change back replaces the panel with the menu under the same trigger, and that menu must
  // not appear open.
  expect(page.getByRole('menu').elements()).toHaveLength(0)
})

it('turns a rule into a group, whose menu opens for the next rule', async () => {
  const store = await open({ priorityFilters: ['high'] })
  await item('Use rules…').click()
  const panel = page.getByRole('dialog')
  await panel.getByRole('button', { name: 'More actions' }).click()
  await item('Duplicate').click()
  await expect.element(item('Duplicate')).not.toBeInTheDocument()
  // Index 1 is the copy. The original stays at the top level, and the copy becomes the first rule
  // of the new group.
  await panel.getByRole('button', { name: 'More actions' }).nth(1).click()
  await item('Turn into group').click()
  // The new group opens the list of fields by itself, so Note can be picked without another
  // button.
  await item('Note').click()
  await panel.getByRole('textbox').fill('icing')
  await userEvent.keyboard('{Enter}')
  expect(store.getState().advancedFilter).toMatchObject({
    match: 'all',
    children: [
      { field: 'priority', values: ['high'] },
      {
        match: 'any',
        children: [
          { field: 'priority', values: ['high'] },
          { field: 'property:note', values: ['icing'] },
        ],
      },
    ],
  })
  await panel.getByRole('button', { name: 'Clear' }).click()
  // Clearing leaves an empty root group and not null, so the page goes on using rules.
  expect(store.getState().advancedFilter).toMatchObject({ match: 'all', children: [] })
})
