import { agentTaskSnapshotKeys } from '@quorvel/core/agents/keys.ts'
import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { labelKeys } from '@quorvel/core/labels/keys.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { createQueryClient } from '@quorvel/core/platform/query-client.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { LabelPicker } from '../../labels/label-picker.tsx'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { frame } from '../../testing/frames.ts'
import { signInAs } from '../../testing/sign-in-as.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { AssigneePicker } from './assignee-picker.tsx'

const WS = 'bench'

const nowhere = stillNavigation()

function fullCache(count: number) {
  const entries = Array.from({ length: count }, (_, index) => ({ id: `id-${index}`, name: `Name ${index}` }))
  const cache = createQueryClient()
  cache.setQueryData(
    workspaceKeys.members(WS),
    entries.map(({ id, name }) => ({ id, user_id: id, name, role: 'member' })),
  )
  cache.setQueryData(workspaceKeys.squads(WS), [])
  cache.setQueryData(workspaceKeys.agents(WS), [])
  cache.setQueryData(runtimeKeys.list(WS), [])
  cache.setQueryData(agentTaskSnapshotKeys.list(WS), [])
  const labels = entries.map((entry) => ({ ...entry, color: '#3b82f6' }))
  cache.setQueryData(labelKeys.list(WS), { labels, total: count })
  return cache
}

export interface PickerFigures {
  /** The time from each click until the list is visible, in ms. */
  opens: number[]
  /** The time from each keystroke until its results are visible, in ms. */
  keys: number[]
  /** The time until the last row is visible after pressing the up arrow key on the first one, in ms. */
  toEnd: number
}

/** Returns the time from an action until a frame has been painted in which `isThere` returns true, in ms. */
export async function untilPainted(act: () => void, isThere = () => true): Promise<number> {
  const begun = performance.now()
  act()
  do await frame()
  while (!isThere())
  // The timeout runs after the frame has been painted.
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - begun
}

/** Sets the field's value like a user. React only notices the change if the native setter is used and an input event follows. */
export function type(field: HTMLInputElement, text: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Renders the children in a workspace with `count` people and labels. Returns a function that removes them. */
export async function showAmong(count: number, children: ReactNode) {
  setApiInstance({ getBaseUrl: () => location.origin } as ApiClient) // all lists are there, so nothing else is asked
  setCurrentWorkspace(WS, WS)
  signInAs('id-0')
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  const resources = await loadTexts('en')
  root.render(
    <I18nProvider locale="en" resources={resources}>
      <QueryClientProvider client={fullCache(count)}>
        <NavigationProvider value={nowhere}>
          <WorkspaceSlugProvider slug={WS}>{children}</WorkspaceSlugProvider>
        </NavigationProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
  await frame()
  await frame()
  const end = () => {
    root.unmount()
    place.remove()
  }
  return { place, end }
}

const TYPED = ['n', 'na', 'nam', 'name', 'name 4', 'name 49', 'name 4', 'name', '']

/** Measures a picker with a search field, in a workspace with `count` people and labels. */
export async function measurePicker(picker: ReactNode, count: number, typed = TYPED): Promise<PickerFigures> {
  const { place, end } = await showAmong(count, picker)
  const click = () => place.querySelector('button')!.click()
  const opens: number[] = []
  for (let time = 0; time < 7; time++) {
    if (time > 0) click() // closes it
    while (document.querySelector('[role=listbox]')) await frame()
    opens.push(await untilPainted(click))
  }
  const field = document.querySelector<HTMLInputElement>('[role=combobox]')
  if (!field || !document.querySelector('[role=option]')) throw new Error('The picker does not show its list')
  const press = (key: string) => field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  const toEnd = await untilPainted(() => press('ArrowUp'))
  const keys: number[] = []
  for (const text of typed) keys.push(await untilPainted(() => type(field, text)))
  end()
  return { opens, keys, toEnd }
}

/** Measures the pickers for assignees and labels. Runs inside a page. */
export async function measurePickers(count: number): Promise<Record<'people' | 'labels', PickerFigures>> {
  const people = await measurePicker(<AssigneePicker onUpdate={() => {}} />, count)
  return { people, labels: await measurePicker(<LabelPicker />, count) }
}
