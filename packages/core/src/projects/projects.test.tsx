/*
 * Tests the project and resource mutations against a query cache and a fake API, and then two
 * rules about projects. Each test starts with a new cache that holds a list of a and b, the detail
 * of a and an entry for issue tables. The tests read these entries directly, which shows what a
 * mutation writes, takes back or marks for rereading.
 */
import { onlineManager, type QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { issueKeys } from '../issues/keys.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Project } from '../types/project.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { projectKeys, projectResourceKeys } from './keys.ts'
import type { ProjectList } from './project-list.ts'
import {
  ProjectDeletionOfflineError,
  useCreateProject,
  useDeleteProject,
  useUpdateProject,
} from './project-mutations.ts'
import { canDeleteProject, countOpenIssues } from './project-rules.ts'
import { useCreateProjectResource, useDeleteProjectResource } from './resource-mutations.ts'

const project = (id: string, fields: Partial<Project> = {}): Project => ({
  id,
  workspace_id: 'ws',
  title: id,
  status: 'planned',
  created_at: '2026-01-01',
  ...fields,
})

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  // The total is stored beside the projects, so adding or removing one has to change both.
  cache.setQueryData(projectKeys.list('ws'), { projects: [project('a'), project('b')], total: 2 })
  cache.setQueryData(projectKeys.detail('ws', 'a'), project('a'))
  cache.setQueryData(issueKeys.tableAll('ws'), [])
})
// onlineManager is shared by the tests, so one that fails while offline would otherwise leave the
// following ones offline.
afterEach(() => onlineManager.setOnline(true))

const list = () => cache.getQueryData<ProjectList>(projectKeys.list('ws'))
const titles = () => list()?.projects.map(({ title }) => title)
/**
 * An invalidated query without observers isn't refetched, so its flag stays set and can be
 * checked.
 */
const isStale = (key: readonly unknown[]) => cache.getQueryState(key)?.isInvalidated

it('a change shows at once, and goes when the server refuses it', async () => {
  const answer = Promise.withResolvers<Project>()
  useFakeApi({ updateProject: () => answer.promise })
  const update = await runHook(cache, useUpdateProject)
  // The request hangs until the answer settles, which leaves time to see the optimistic state.
  // member_ids is part of the change but must not end up in the cached detail.
  update.current.mutate({ id: 'a', title: 'Wings', member_ids: ['ann'] })
  await expect.poll(titles).toEqual(['Wings', 'b'])
  expect(cache.getQueryData(projectKeys.detail('ws', 'a'))).toEqual(project('a', { title: 'Wings' }))
  answer.reject(new Error('refused'))
  await expect.poll(titles).toEqual(['a', 'b'])
  expect(cache.getQueryData(projectKeys.detail('ws', 'a'))).toEqual(project('a'))
  // Even a refused change has the list read again, while a new title leaves the issue tables
  // alone.
  expect([isStale(projectKeys.list('ws')), isStale(issueKeys.tableAll('ws'))]).toEqual([true, false])
})

it('another status has the tables of issues read again, and a list that was never read stays unread', async () => {
  useFakeApi({ updateProject: () => Promise.resolve(project('a', { status: 'paused' })) })
  // With the list gone, the update has nothing to patch and must not create an entry that would
  // pass for a complete list.
  cache.removeQueries({ queryKey: projectKeys.list('ws') })
  const update = await runHook(cache, useUpdateProject)
  await update.current.mutateAsync({ id: 'a', status: 'paused' })
  expect([list(), isStale(issueKeys.tableAll('ws'))]).toEqual([undefined, true])
})

it('a new project stands in the list once, though its event came first', async () => {
  useFakeApi({ createProject: () => Promise.resolve(project('c')) })
  const create = await runHook(cache, useCreateProject)
  await create.current.mutateAsync({ title: 'c' })
  // The second answer has the same id c, as if the project were already listed. The total goes
  // from 2 to 3 and not to 4.
  await create.current.mutateAsync({ title: 'c' })
  expect([titles(), list()?.total]).toEqual([['a', 'b', 'c'], 3])
})

it('deletes a project only while there is a network', async () => {
  const deleteProject = vi.fn(() => Promise.resolve())
  useFakeApi({ deleteProject })
  const removal = await runHook(cache, useDeleteProject)
  // The key names both the project and the workspace, and its entry has to go when the project is
  // deleted.
  const view = 'quorvel_issue_surface:project:a:acme'
  localStorage.setItem(view, '{}')
  onlineManager.setOnline(false)
  await expect(removal.current.mutateAsync('a')).rejects.toBeInstanceOf(ProjectDeletionOfflineError)
  // The refusal comes before any request, and the list still holds both projects.
  expect([deleteProject.mock.calls.length, titles()]).toEqual([0, ['a', 'b']])
  onlineManager.setOnline(true)
  await removal.current.mutateAsync('a')
  expect([titles(), list()?.total, cache.getQueryData(projectKeys.detail('ws', 'a'))]).toEqual([['b'], 1, undefined])
  expect(localStorage.getItem(view)).toBeNull()
})

it("a project's folders come and go with their number", async () => {
  const resource = { id: 'r', resource_type: 'github_repo', resource_ref: { url: 'https://code.example/r' } }
  // The fake defines no request for the list, so the expected contents come from what the
  // mutations write to the cache.
  useFakeApi({
    createProjectResource: () => Promise.resolve(resource),
    deleteProjectResource: () => Promise.resolve(),
  })
  const key = projectResourceKeys.list('ws', 'a')
  cache.setQueryData(key, { resources: [], total: 0 })
  const create = await runHook(cache, () => useCreateProjectResource('ws', 'a'))
  await create.current.mutateAsync(resource)
  expect(cache.getQueryData(key)).toEqual({ resources: [resource], total: 1 })
  const removal = await runHook(cache, () => useDeleteProjectResource('ws', 'a'))
  // The answer is empty here, so the entry to remove is found by the id passed in.
  await removal.current.mutateAsync('r')
  expect(cache.getQueryData(key)).toEqual({ resources: [], total: 0 })
})

const byAnn = { creator_type: 'member', creator_id: 'ann' } as const
const byFox = { creator_type: 'agent', creator_id: 'fox' } as const
// The agent fox belongs to ann in each row, so ann may delete what fox made and bob may not.
// Having made the project isn't enough for a guest or for somebody without a role.
it.each([
  ['an admin', {}, 'bob', 'admin', true],
  ['whoever made it', byAnn, 'ann', 'member', true],
  ['a guest who made it', byAnn, 'ann', 'guest', false],
  ['whoever made it and has left', byAnn, 'ann', null, false],
  ['another member', byAnn, 'bob', 'member', false],
  ['the owner of the agent that made it', byFox, 'ann', 'member', true],
  ['a member, of an agent’s project', byFox, 'bob', 'member', false],
  ['a member, when nobody is known to have made it', {}, 'ann', 'member', false],
] as const)('deleting a project by %s', (_who, made, userId, role, allowed) =>
  expect(canDeleteProject(made, userId, role, [{ id: 'fox', owner_id: 'ann' }])).toBe(allowed),
)

// The three entries count 2, 0 and 0. Without the floor the second would be -3 and the sum -1, and
// the empty entry shows that missing counts are taken as 0.
it('never counts less than no open issue in a project', () =>
  expect(countOpenIssues([{ issue_count: 7, done_count: 5 }, { issue_count: 1, done_count: 4 }, {}])).toBe(2))
