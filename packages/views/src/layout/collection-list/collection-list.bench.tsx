import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { frame, slowFramesOf, slowFramesOfScroll } from '../../testing/frames.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { CollectionNameCell } from './collection-cells.tsx'
import { CollectionList } from './collection-list.tsx'
import { CollectionRowMenu } from './collection-row-menu.tsx'
import type { CollectionColumn } from './collection-types.ts'

interface Agent {
  id: string
  name: string
  runs: number
}

const columns: CollectionColumn<Agent>[] = [
  {
    key: 'name',
    header: 'Name',
    cell: ({ name }) => (
      <CollectionNameCell
        icon={<ActorAvatar name={name} initials="A" avatarUrl="emoji:🦊" isAgent />}
        title={name}
        description="Looks after the queue"
      />
    ),
  },
  { key: 'runtime', header: 'Runtime', cell: () => 'build-02', core: true },
  { key: 'runs', header: 'Runs', cell: ({ runs }) => runs, align: 'end' },
  { key: 'created', header: 'Created', cell: () => '14 Nov', align: 'end' },
]

const nowhere = stillNavigation()

function Agents({ agents }: { agents: Agent[] }) {
  const [selectedIds, onChange] = useState<ReadonlySet<string>>(new Set())
  return (
    <div className="flex h-screen flex-col bg-page-canvas">
      <CollectionList
        label="Agents"
        columns={columns}
        rows={agents}
        getRowId={({ id }) => id}
        getRowHref={({ id }) => `/acme/agents/${id}`}
        rowMenu={() => (
          <CollectionRowMenu>
            <DropdownMenuItem>Archive</DropdownMenuItem>
          </CollectionRowMenu>
        )}
        selection={{ selectedIds, onChange }}
      />
    </div>
  )
}

/** Returns how long the page needs to handle an event and update its layout, in ms. */
async function answerTo(target: Element, event: Event): Promise<number> {
  const before = performance.now()
  target.dispatchEvent(event)
  // React renders in a microtask after the event. Reading the size then forces the style and layout calculation.
  await Promise.resolve()
  target.getBoundingClientRect()
  return performance.now() - before
}

export interface CollectionListFigures {
  /** The share of frames over 20 ms (from 0 to 1) while scrolling the list to its end and back. */
  slowFrames: number
  /** The share of frames over 20 ms on an empty page, as a baseline for this machine. */
  slowFramesOfEmptyPage: number
  /** The time from an arrow key event to the next frame, in ms: the median and the 95th percentile. */
  arrowKey: { median: number; most: number }
  /** The time from a Shift+click that selects 10,000 rows until they are shown as selected, in ms. */
  selectRange: number
}

/** Runs the benchmark in a browser page. */
export async function measureCollectionList({ rows = 50_000, frames = 300 } = {}): Promise<CollectionListFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  const agents = Array.from({ length: rows }, (_, index) => ({ id: `a${index}`, name: `Agent ${index}`, runs: index }))
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  root.render(
    <I18nProvider locale="en" resources={await loadTexts('en')}>
      <QueryClientProvider client={new QueryClient()}>
        <NavigationProvider value={nowhere}>
          <Agents agents={agents} />
        </NavigationProvider>
      </QueryClientProvider>
    </I18nProvider>,
  )
  await new Promise((resolve) => setTimeout(resolve, 300))
  const grid = place.querySelector<HTMLElement>('[role=grid]')!
  const scroller = place.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  const slowFrames = await slowFramesOfScroll(place, frames)

  grid.focus()
  const keys: number[] = []
  for (let press = 0; press < 200; press += 1) {
    const held = new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true })
    keys.push(await answerTo(grid, held))
    await frame()
  }
  keys.sort((a, b) => a - b)

  const rowAt = (index: number) => place.querySelector<HTMLElement>(`[id$="-row-a${index}"]`)!
  scroller.scrollTop = 0
  await frame()
  await frame()
  rowAt(0).querySelector<HTMLElement>('[role=checkbox]')!.click()
  scroller.scrollTop = 10_000 * 36 - 200
  await frame()
  await frame()
  const click = new MouseEvent('click', { bubbles: true, cancelable: true, shiftKey: true })
  const selectRange = await answerTo(rowAt(10_000), click)
  if (rowAt(9_999).ariaSelected !== 'true') throw new Error('The range was not selected')

  root.unmount()
  place.remove()
  return {
    slowFrames,
    slowFramesOfEmptyPage,
    arrowKey: { median: keys[100]!, most: keys[190]! },
    selectRange,
  }
}
