/*
 * Renders a picker in a browser test against a workspace that exists only in memory. `show` sets
 * up a fake server and a signed-in user, writes the workspace's data into the query cache under
 * the keys of "acme", and only then renders. A test passes just what matters to it; the rest comes
 * from `crew`, the built-in statuses and empty lists.
 */
import type { ApiClient } from '@quorvel/core/api/client.ts'
import { issueStatusKeys } from '@quorvel/core/issue-statuses/keys.ts'
import { issueWorkflowKeys } from '@quorvel/core/issue-workflows/keys.ts'
import { BUILT_IN_STATUS_CATEGORY, BUILT_IN_STATUS_ORDER } from '@quorvel/core/issues/status-category.ts'
import { labelKeys } from '@quorvel/core/labels/keys.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import type { QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { render } from 'vitest-browser-react'
import {
  InWindow,
  makeAgent,
  makeMember,
  makeSquad,
  serveDirectory,
  type Directory,
} from '../../actors/actors.test-support.tsx'
import { signInAs } from '../../testing/sign-in-as.ts'
import { testCache } from '../../testing/test-cache.ts'

/**
 * The index in `BUILT_IN_STATUS_ORDER` becomes the position, and the key also serves as id and
 * name.
 */
export const builtInStatuses: IssueStatus[] = BUILT_IN_STATUS_ORDER.map((key, position) => ({
  id: key,
  key,
  name: key,
  category: BUILT_IN_STATUS_CATEGORY[key],
  is_system: true,
  position,
}))

/**
 * The agents differ in what decides about assigning: Fern is private and owned by mira, the
 * default user, Atlas is open to the workspace, Otis is private to priya, and Idle is given no
 * runtime. The squad "lost" is led by Idle, so its fate depends on that agent.
 */
export const crew = {
  members: [
    makeMember('mira', { name: 'Mira Halvorsen', role: 'owner' }),
    makeMember('priya', { name: 'Priya Raman' }),
    makeMember('wang', { name: '王小明' }),
  ],
  agents: [
    makeAgent('fern', {
      name: 'Fern',
      avatar_url: 'emoji:🦊',
      runtime_id: 'r',
      owner_id: 'mira',
      visibility: 'private',
    }),
    makeAgent('atlas', { name: 'Atlas', runtime_id: 'r', invocation_targets: [{ target_type: 'workspace' }] }),
    makeAgent('otis', { name: 'Otis', runtime_id: 'r', owner_id: 'priya', permission_mode: 'private' }),
    makeAgent('idle', { name: 'Idle', owner_id: 'mira' }),
  ],
  squads: [makeSquad('night', { name: 'Night shift', leader_id: 'atlas' }), makeSquad('lost', { leader_id: 'idle' })],
} satisfies Directory

export interface Workspace extends Directory {
  userId?: string
  statuses?: IssueStatus[]
  workflows?: unknown[]
  projects?: unknown[]
  labels?: unknown[]
  /** By default a cache that never refetches. */
  client?: QueryClient
  /** Additional methods of the fake server. */
  server?: { [Name in keyof ApiClient]?: unknown }
}

/** Renders the children in the workspace "acme", whose data has already been loaded. */
export async function show(children: ReactNode, workspace: Workspace = {}) {
  const {
    userId = 'mira',
    statuses = builtInStatuses,
    workflows = [],
    projects = [],
    labels = [],
    client = testCache(),
    server,
    ...directory
  } = workspace
  // A list passed by the test replaces the whole list of `crew`; the two are not merged entry by
  // entry.
  const people = { ...crew, ...directory }
  // Copied over the directory's methods, so an entry in `server` wins over one of the same name.
  Object.assign(serveDirectory(people), server)
  signInAs(userId)
  for (const kind of ['agents', 'members', 'squads'] as const)
    client.setQueryData(workspaceKeys[kind]('acme'), people[kind])
  client.setQueryData(issueStatusKeys.list('acme'), { statuses, total: statuses.length })
  client.setQueryData(issueWorkflowKeys.list('acme'), { workflows })
  client.setQueryData(projectKeys.list('acme'), { projects, total: projects.length })
  client.setQueryData(labelKeys.list('acme'), { labels, total: labels.length })
  const screen = await render(<InWindow client={client}>{children}</InWindow>)
  // The client is returned so that a test can read or change the cache after rendering.
  return { ...screen, client }
}
