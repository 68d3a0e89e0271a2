import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import { issueKeys } from '../issues/keys.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { WorkspaceLabel } from '../types/issue.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { workspaceKeys } from '../workspace/keys.ts'
import { labelKeys } from './keys.ts'
import { useAttachResourceLabel, useCreateLabel, useUpdateLabel } from './label-mutations.ts'
import { labelListOptions, type LabelList } from './label-queries.ts'

const label = (id: string, fields: Partial<WorkspaceLabel> = {}): WorkspaceLabel => ({
  id,
  name: id,
  color: '#112233',
  ...fields,
})

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  for (const catalog of ['issue', 'skill'] as const)
    cache.setQueryData<LabelList>(labelKeys.list('ws', catalog), { labels: [label('bug')], total: 1 })
})
const catalog = (type?: 'skill') => {
  const { labels, total } = cache.getQueryData<LabelList>(labelKeys.list('ws', type))!
  return `${labels.map(({ name }) => name).join(' ')}, ${total}`
}

it('issues are only offered their own labels, not those of skills', async () => {
  const all = [label('bug', { resource_type: 'issue' }), label('writing', { resource_type: 'skill' })]
  // Without a type, the server returns the labels of both.
  useFakeApi({
    listLabels: async (type?: string) => ({ labels: all.filter((one) => !type || one.resource_type === type) }),
  })
  await cache.fetchQuery({ ...labelListOptions('ws'), staleTime: 0 })
  expect(catalog()).toBe('bug, 1')
})

it('a new label is in its own catalog once, as soon as it can be attached', async () => {
  useFakeApi({ createLabel: async () => label('idea', { resource_type: 'skill' }) })
  const create = await runHook(cache, useCreateLabel)
  for (let times = 0; times < 2; times++)
    await create.current.mutateAsync({ name: 'idea', color: '#112233', resource_type: 'skill' })
  expect([catalog(), catalog('skill')]).toEqual(['bug, 1', 'bug idea, 2'])
})

it('a new name shows at once, goes when it is refused, and reaches what carries the label', async () => {
  const seen: unknown[] = []
  useFakeApi({
    async updateLabel(id: string, fields: object) {
      seen.push(id, fields, catalog())
      throw new ApiError('Taken', 409, 'Conflict')
    },
  })
  const carriers = [issueKeys.listSorted('ws'), workspaceKeys.skills('ws')]
  for (const key of carriers) cache.setQueryData(key, {})
  const rename = await runHook(cache, useUpdateLabel)
  await expect(rename.current.mutateAsync({ id: 'bug', name: 'Fault', resource_type: 'issue' })).rejects.toThrow(
    'Taken',
  )
  expect([...seen, catalog()]).toEqual(['bug', { name: 'Fault' }, 'Fault, 1', 'bug, 1'])
  for (const key of carriers) expect(cache.getQueryState(key)?.isInvalidated).toBe(true)
})

it('an agent has the labels that the server answers', async () => {
  useFakeApi({ attachLabelToResource: async () => ({ labels: [label('bug')] }) })
  const attach = await runHook(cache, () => useAttachResourceLabel('agent', 'fern'))
  await attach.current.mutateAsync('bug')
  expect(cache.getQueryData(labelKeys.byResource('ws', 'agent', 'fern'))).toEqual({ labels: [label('bug')] })
})
