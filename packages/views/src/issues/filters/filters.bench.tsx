/*
 * A benchmark that operates the filter menu as a user would, with its own view store. The order
 * matters: the menu has to be open before the section can be found, and the section before its
 * search field can get text.
 */
import type { IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { viewStoreSlice } from '@quorvel/core/issues/stores/view-store-slice.ts'
import { createStore } from 'zustand'
import { CollectionFilterButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { frame } from '../../testing/frames.ts'
import { showAmong, type, untilPainted } from '../pickers/pickers.bench.tsx'
import { ViewStoreProvider } from '../surface/context/view-store.tsx'
import { IssueFilterMenu } from './menu/issue-filter-menu.tsx'

/**
 * Measures the milliseconds until the filter menu lists the people of a large workspace, and from each keystroke
 * to its results. Runs inside a page.
 */
export async function measureAssigneeFilter(people: number): Promise<{ opens: number; keys: number[] }> {
  const store = createStore<IssueViewStoreState>()((...all) => viewStoreSlice(...all))
  const { place, end } = await showAmong(
    people,
    <ViewStoreProvider store={store}>
      <IssueFilterMenu trigger={<CollectionFilterButton hasTooltip={false} />} />
    </ViewStoreProvider>,
  )
  place.querySelector('button')!.click()
  // Searches by the visible text, so the page has to be in English.
  const section = () =>
    [...document.querySelectorAll<HTMLElement>('[role=menuitem]')].find(({ textContent }) => textContent === 'Assignee')
  // Waits for the menu before the clock starts, so `opens` covers only the time from the click on
  // the section to the first option.
  while (!section()) await frame()
  const field = () => document.querySelector<HTMLInputElement>('[role=combobox]')
  const opens = await untilPainted(
    () => section()!.click(),
    () => document.querySelector('[role=option]') !== null,
  )
  // Gets one time per text, in order. The texts narrow the search, widen it again and finally
  // clear it.
  const keys: number[] = []
  for (const text of ['n', 'na', 'name 4', 'name 49', 'name', ''])
    keys.push(await untilPainted(() => type(field()!, text)))
  end()
  return { opens, keys }
}
