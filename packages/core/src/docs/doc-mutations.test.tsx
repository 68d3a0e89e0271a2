import { expect, it, onTestFinished } from 'vitest'
import type { Doc, DocTree } from '../api/endpoints/docs.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { docKeys } from './doc-data.ts'
import { useCreateDoc } from './doc-mutations.ts'

it('adds a new document to the tree of its own workspace, although the window has switched to another one', async () => {
  onTestFinished(() => setCurrentWorkspace(null, null))
  setCurrentWorkspace('acme', 'w1')
  const created = Promise.withResolvers<Partial<Doc>>()
  useFakeApi({ createDoc: () => created.promise })
  const cache = createTestCache()
  for (const ws of ['w1', 'w2']) cache.setQueryData(docKeys.tree(ws), { docs: [], folders: [] })
  const hook = await runHook(cache, useCreateDoc)
  const before = hook.current
  const saved = before.mutateAsync({ title: 'Doors', folderId: null })
  setCurrentWorkspace('other', 'w2')
  await expect.poll(() => hook.current).not.toBe(before)
  created.resolve({ id: 'd', title: 'Doors' })
  await saved
  const shown = (ws: string) => cache.getQueryData<DocTree>(docKeys.tree(ws))?.docs.map(({ id }) => id)
  expect([shown('w1'), shown('w2')]).toEqual([['d'], []])
})
