/*
 * Provides test data, a fake API and a window for tests of components that show actors. A test
 * builds entries with the factories, passes them to `serveDirectory` and renders its component
 * inside `InWindow`. The factories, the current workspace and the window's slug all use "acme", so
 * a change to one of them must be made to the others. Link clicks end up in the mock `went`, which
 * is shared by the whole module and isn't reset here.
 */
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import type { QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { vi } from 'vitest'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'

export const makeAgent = (id: string, fields: Partial<Agent> = {}): Agent => ({
  id,
  workspace_id: 'acme',
  name: id,
  ...fields,
})
/**
 * The membership's id differs from the user id on purpose of lookup: code that mixes up the two
 * finds nothing.
 */
export const makeMember = (user_id: string, fields: Partial<Member> = {}): Member => ({
  id: `membership-of-${user_id}`,
  user_id,
  name: user_id,
  email: `${user_id}@acme.example`,
  role: 'member',
  ...fields,
})
export const makeSquad = (id: string, fields: Partial<Squad> = {}): Squad => ({
  id,
  workspace_id: 'acme',
  name: id,
  leader_id: '',
  ...fields,
})
/**
 * The id contains the given fields, so two tasks of one agent differ as soon as their fields do:
 * `makeTask('a')` gets the id "a-{}". Two tasks with equal fields share an id unless the test
 * passes its own.
 */
export const makeTask = (agent_id: string, fields: Partial<AgentTask> = {}): AgentTask => ({
  id: `${agent_id}-${JSON.stringify(fields)}`,
  agent_id,
  issue_id: '',
  status: 'running',
  created_at: '2026-01-01T00:00:00Z',
  ...fields,
})

/**
 * What the fake API returns. A list that is left out is served as an empty one, not as an error.
 */
export interface Directory {
  agents?: Agent[]
  members?: Member[]
  squads?: Squad[]
  runtimes?: AgentRuntime[]
  tasks?: AgentTask[]
  runCounts?: { agent_id: string; run_count: number }[]
}

/** Responses for a workspace in which no messaging channel is set up. */
const withoutChannels = Object.fromEntries(
  ['Lark', 'Slack', 'DingTalk', 'Wecom', 'Telegram', 'Weixin'].map((platform) => [
    `list${platform}Installations`,
    async () => ({ configured: false, install_supported: false, installations: [] }),
  ]),
)

export function serveDirectory(directory: Directory) {
  setCurrentWorkspace('acme', 'acme')
  // Each endpoint gets its own mock, so a test can count its calls. The comma after `Entry` keeps
  // the parser from reading the type parameter as a JSX tag.
  const answer = <Entry,>(entries: Entry[] = []) => vi.fn(() => Promise.resolve(entries))
  return useFakeApi({
    ...withoutChannels,
    getBaseUrl: () => location.origin,
    listAgents: answer(directory.agents),
    listMembers: answer(directory.members),
    listSquads: answer(directory.squads),
    listRuntimes: answer(directory.runtimes),
    listAgentTaskSnapshot: answer(directory.tasks),
    listAgentRunCounts: answer(directory.runCounts),
    getIssue: vi.fn((id: string) => Promise.resolve({ id, identifier: 'QRV-7', title: 'Wings fall off in the rain' })),
  })
}

/** Called with the way of navigation and the path when a test clicks a link. */
export const went = vi.fn<(how: string, path: string) => void>()

/**
 * The first argument passed to `went` tells the ways apart: a new tab is "foreground" if it is
 * activated, otherwise "background".
 */
const navigation = stillNavigation({
  push: (path) => went('push', path),
  replace: (path) => went('replace', path),
  openInNewTab: (path, _title, options) => went(options?.activate ? 'foreground' : 'background', path),
})

/** Renders children as in a window that shows the workspace of `serveDirectory`. */
export function InWindow({ client, children }: { client?: QueryClient; children: ReactNode }) {
  return (
    <WindowProviders client={client ?? testCache()} navigation={navigation} slug="acme">
      {children}
    </WindowProviders>
  )
}
