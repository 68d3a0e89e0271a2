/*
 * Measures how smoothly and how fast actor avatars render in a real page with 1,000 agents. All
 * data is written to a query cache first. A table of the agents is then scrolled while tasks and
 * runtimes change in that cache, which gives the share of slow frames. After the page is cleared,
 * 1,000 avatars are drawn at once and timed, and finally one runtime goes offline and the time
 * until its label appears is taken. The steps share one cache and one React root, so each of them
 * starts from the state that the previous one left.
 */
import { agentTaskSnapshotKeys } from '@quorvel/core/agents/keys.ts'
import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import { writeEntry } from '@quorvel/core/cache/entries.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { createQueryClient } from '@quorvel/core/platform/query-client.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { CollectionNameCell } from '../layout/collection-list/collection-cells.tsx'
import { CollectionList } from '../layout/collection-list/collection-list.tsx'
import type { CollectionColumn } from '../layout/collection-list/collection-types.ts'
import { NavigationProvider } from '../navigation/navigation-context.tsx'
import { frame, slowFramesOf, slowFramesOfScroll } from '../testing/frames.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { ActorAvatar } from './actor-avatar.tsx'

/**
 * Used as the workspace's id in the cache keys and as its slug in the provider and the row links,
 * so one value has to serve for both.
 */
const WS = 'bench'
const PEOPLE = 50
const RUNTIMES = 20
const agentIds = Array.from({ length: 1000 }, (_, index) => `agent-${index}`)
/**
 * Spreads the agents evenly over the people: agent 53 belongs to person-3, because 53 % 50 is 3.
 * For an index below 50 the result is that same number, which is why the list of people can take
 * its ids from here.
 */
const ownerOf = (index: number) => `person-${index % PEOPLE}`
const runtimeOf = (index: number) => `runtime-${index % RUNTIMES}`

const nowhere = stillNavigation()

/** Creates a query cache that already contains a workspace with 1,000 agents. */
function fullCache() {
  const cache = createQueryClient()
  const people = Array.from({ length: PEOPLE }, (_, index) => ({ user_id: ownerOf(index), name: `Person ${index}` }))
  cache.setQueryData(workspaceKeys.members(WS), people)
  cache.setQueryData(workspaceKeys.squads(WS), [])
  cache.setQueryData(
    workspaceKeys.agents(WS),
    agentIds.map((id, index) => ({ id, name: `Agent ${index}`, avatar_url: 'emoji:🦊', runtime_id: runtimeOf(index) })),
  )
  cache.setQueryData(
    runtimeKeys.list(WS),
    Array.from({ length: RUNTIMES }, (_, index) => ({ id: runtimeOf(index), status: 'online' })),
  )
  cache.setQueryData(agentTaskSnapshotKeys.list(WS), [])
  return cache
}

/** Starts or stops one agent. Every tenth time, it also connects or disconnects a machine. */
function startOrStop(cache: ReturnType<typeof fullCache>, turn: number): void {
  // 7 and 1,000 have no common factor, so 1,000 turns in a row reach 1,000 different agents before
  // one repeats. The steps also spread the changes over the table: turns 0, 1 and 2 change agents
  // 0, 7 and 14.
  const agent_id = agentIds[(turn * 7) % agentIds.length]!
  writeEntry<AgentTask[]>(cache, agentTaskSnapshotKeys.list(WS), (held = []) =>
    held.some((task) => task.agent_id === agent_id)
      ? held.filter((task) => task.agent_id !== agent_id)
      : [...held, { id: `run-${turn}`, agent_id, issue_id: '', status: 'running', created_at: '' }],
  )
  // The turns that get past this line are multiples of 10, and such a number modulo 20 is 0 or 10.
  // So only runtime-0 and runtime-10 change here. The last measurement relies on runtime-1 being
  // untouched.
  if (turn % 10 !== 0) return
  writeEntry<AgentRuntime[]>(cache, runtimeKeys.list(WS), (held = []) =>
    held.map((runtime, index) =>
      index === turn % RUNTIMES ? { ...runtime, status: runtime.status === 'online' ? 'offline' : 'online' } : runtime,
    ),
  )
}

/**
 * Shared by the table and the drawing test, so both measure an avatar with the same features: dot,
 * link and live hover card.
 */
const agentAvatar = (id: string) => (
  <ActorAvatar actorType="agent" actorId={id} showStatusDot enableHoverCard hoverCardVariant="live" />
)
const columns: CollectionColumn<string>[] = [
  { key: 'name', header: 'Name', cell: (id) => <CollectionNameCell icon={agentAvatar(id)} title={id} /> },
  {
    key: 'owner',
    header: 'Owner',
    cell: (id) => <ActorAvatar actorType="member" actorId={ownerOf(agentIds.indexOf(id))} enableHoverCard />,
  },
]

export interface ActorFigures {
  /**
   * The share of frames over 20 ms, from 0 to 1, while 1,000 rows are scrolled and an agent starts or stops in every
   * third frame.
   */
  slowFrames: number
  /** The share of frames over 20 ms on an empty page, as a baseline for this machine. */
  slowFramesOfEmptyPage: number
  /** The time in ms from a change of a runtime's status until the page shows it, with 1,000 avatars on the page. */
  startShown: number
  /** The time in ms to render 1,000 avatars with a status dot, link and hover card. */
  draw: number
}

/** Measures the avatars. Must run in a browser. */
export async function measureActors({ frames = 300 } = {}): Promise<ActorFigures> {
  setApiInstance({ getBaseUrl: () => location.origin } as ApiClient) // all data is cached, so no requests are sent
  setCurrentWorkspace(WS, WS)
  // Has to come before anything is rendered, since it is the baseline of an empty page.
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  const cache = fullCache()
  // The texts must be English, because the last measurement searches for the label "Status:
  // Offline".
  const resources = await loadTexts('en')
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  // Each call renders into the same root with the same providers around the content, so a later
  // call replaces only the content and keeps the providers and the cache.
  const draw = (content: ReactNode) =>
    root.render(
      <I18nProvider locale="en" resources={resources}>
        <QueryClientProvider client={cache}>
          <NavigationProvider value={nowhere}>
            <WorkspaceSlugProvider slug={WS}>
              <div className="flex h-screen flex-col bg-page-canvas">{content}</div>
            </WorkspaceSlugProvider>
          </NavigationProvider>
        </QueryClientProvider>
      </I18nProvider>,
    )

  draw(
    <CollectionList
      label="Agents"
      columns={columns}
      rows={agentIds}
      getRowId={(id) => id}
      getRowHref={(id) => `/${WS}/agents/${id}`}
    />,
  )
  // The result is dropped. These frames let the first rendering of the table pass, so that it
  // doesn't count as slow scrolling.
  await slowFramesOf(20)
  const slowFrames = await slowFramesOfScroll(place, frames, (index) => {
    if (index % 3 === 0) startOrStop(cache, index / 3)
  })

  // Removes the table and waits a frame, so that its avatars neither count in the selector below
  // nor add their removal to the measured time.
  draw(null)
  await frame()
  const drawnFrom = performance.now()
  draw(
    <div className="flex flex-wrap overflow-auto">
      {agentIds.map((id) => (
        <span key={id}>{agentAvatar(id)}</span>
      ))}
    </div>,
  )
  while (place.querySelectorAll('[data-qv=avatar]').length < agentIds.length) await frame()
  // Reading a box forces the browser to compute the layout, so the time includes layout and not
  // just the creation of the elements.
  place.getBoundingClientRect()
  const drawTime = performance.now() - drawnFrom
  await slowFramesOf(20)

  // Counts the labels instead of looking for one, because agents of runtimes that went offline
  // during the scrolling may already show it.
  const goneLabel = () => place.querySelectorAll('[aria-label="Status: Offline"]').length
  const before = goneLabel()
  const startedAt = performance.now()
  // Runtime-1 is still online here, so its 50 agents (1, 21, 41 and so on) change their label
  // together.
  writeEntry<AgentRuntime[]>(cache, runtimeKeys.list(WS), (held = []) =>
    held.map((runtime, index) => (index === 1 ? { ...runtime, status: 'offline' } : runtime)),
  )
  // Polls with a timer instead of frames, so that the result isn't rounded up to the next frame.
  // The loop ends only when the count changes.
  while (goneLabel() === before) await new Promise((resolve) => setTimeout(resolve))
  const startShown = performance.now() - startedAt

  root.unmount()
  place.remove()
  setCurrentWorkspace(null, null)
  return { slowFrames, slowFramesOfEmptyPage, startShown, draw: drawTime }
}
