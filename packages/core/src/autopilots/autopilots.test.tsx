import type { QueryClient } from '@tanstack/react-query'
import { useQuery } from '@tanstack/react-query'
import { beforeEach, expect, it } from 'vitest'
import { AutopilotSchema, type Autopilot } from '../api/endpoints/autopilots.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import {
  useCreateAutopilot,
  useDeleteAutopilot,
  useReplayAutopilotDelivery,
  useTriggerAutopilot,
  useUpdateAutopilot,
  useUpdateAutopilotTrigger,
} from './autopilot-mutations.ts'
import {
  autopilotDetailOptions,
  canManageAutopilotAccess,
  canWriteAutopilot,
  type AutopilotDetail,
  type AutopilotList,
} from './autopilot-queries.ts'
import { autopilotKeys } from './keys.ts'

const autopilot = (id: string, fields: Partial<Autopilot> = {}): Autopilot =>
  AutopilotSchema.parse({ id, title: id, status: 'active', ...fields })
const detail = (id: string): AutopilotDetail => ({
  autopilot: autopilot(id),
  triggers: [],
  collaborators: [{ user_id: 'ann' }],
})

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  cache.setQueryData(autopilotKeys.list('ws'), { autopilots: [autopilot('a'), autopilot('b')], total: 2 })
  cache.setQueryData(autopilotKeys.detail('ws', 'a'), detail('a'))
  cache.setQueryData(autopilotKeys.runs('ws', 'a'), [])
  cache.setQueryData(autopilotKeys.deliveries('ws', 'a'), [])
})

const list = () => cache.getQueryData<AutopilotList>(autopilotKeys.list('ws'))
const titles = () => list()?.autopilots.map(({ title }) => title)
const held = () => cache.getQueryData<AutopilotDetail>(autopilotKeys.detail('ws', 'a'))
/** Entries that are marked stale. */
const stale = () =>
  cache
    .getQueryCache()
    .getAll()
    .filter(({ state }) => state.isInvalidated)
    .map(({ queryKey }) => queryKey[2])

it('shows a change at once, except for subscribers, and takes it back when the server refuses', async () => {
  const answer = Promise.withResolvers<void>()
  useFakeApi({ updateAutopilot: () => answer.promise })
  const update = await runHook(cache, useUpdateAutopilot)
  update.current.mutate({ id: 'a', title: 'Report', subscribers: [{ user_type: 'member', user_id: 'ann' }] })
  await expect.poll(titles).toEqual(['Report', 'b'])
  expect(held()).toEqual({ ...detail('a'), autopilot: autopilot('a', { title: 'Report' }) })
  answer.reject(new Error('refused'))
  await expect.poll(titles).toEqual(['a', 'b'])
  expect([held(), stale()]).toEqual([detail('a'), ['list', 'detail']])
})

it('lists a new autopilot once, and leaves a list that was never read alone', async () => {
  useFakeApi({ createAutopilot: () => Promise.resolve(autopilot('c')) })
  const create = await runHook(cache, useCreateAutopilot)
  await create.current.mutateAsync({ title: 'c' })
  await create.current.mutateAsync({ title: 'c' })
  expect([titles(), list()?.total]).toEqual([['a', 'b', 'c'], 3])
  cache.removeQueries({ queryKey: autopilotKeys.list('ws') })
  await create.current.mutateAsync({ title: 'c' })
  expect(list()).toBeUndefined()
})

it('takes a deleted autopilot off the list at once, and puts it back when the server refuses', async () => {
  const answer = Promise.withResolvers<void>()
  useFakeApi({ deleteAutopilot: () => answer.promise })
  const removal = await runHook(cache, useDeleteAutopilot)
  removal.current.mutate('a')
  await expect.poll(titles).toEqual(['b'])
  expect([list()?.total, held()]).toEqual([1, undefined])
  answer.reject(new Error('refused'))
  await expect.poll(titles).toEqual(['a', 'b'])
})

it('leaves an open page its record until the autopilot is deleted', async () => {
  const answer = Promise.withResolvers<void>()
  useFakeApi({ deleteAutopilot: () => answer.promise, getAutopilot: () => Promise.resolve(detail('a')) })
  const page = await runHook(cache, () => ({
    record: useQuery(autopilotDetailOptions('ws', 'a')),
    removal: useDeleteAutopilot(),
  }))
  page.current.removal.mutate('a')
  await expect.poll(titles).toEqual(['b'])
  expect(page.current.record.data?.autopilot.title).toBe('a')
  answer.resolve()
  await expect.poll(() => page.current.record.error).toMatchObject({ status: 404 })
})

it('reads again what a run, a trigger or a replay has changed, also after a failure', async () => {
  useFakeApi({
    triggerAutopilot: () => Promise.reject(new Error('offline')),
    updateAutopilotTrigger: () => Promise.resolve(),
    replayAutopilotDelivery: () => Promise.resolve({}),
  })
  const writes = await runHook(cache, () => ({
    run: useTriggerAutopilot(),
    trigger: useUpdateAutopilotTrigger(),
    replay: useReplayAutopilotDelivery(),
  }))
  await writes.current.trigger.mutateAsync({ autopilotId: 'a', triggerId: 't', enabled: false })
  expect(stale()).toEqual(['detail'])
  await expect(writes.current.run.mutateAsync('a')).rejects.toThrow('offline')
  expect(stale()).toEqual(['detail', 'runs'])
  await writes.current.replay.mutateAsync({ autopilotId: 'a', deliveryId: 'd' })
  expect(stale()).toEqual(['detail', 'runs', 'deliveries'])
})

it.each([
  [{}, true, true],
  [{ can_write: false }, false, false],
  [{ can_write: true, can_manage_access: false }, true, false],
  [{ can_write: false, can_manage_access: true }, false, true],
])('reads the rights %o', (flags, canWrite, canManage) =>
  expect([canWriteAutopilot(flags), canManageAutopilotAccess(flags)]).toEqual([canWrite, canManage]),
)
