import { defaultStorage, workspaceKey } from '@quorvel/core/platform/storage.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowWorkspace } from './use-window-workspace.ts'

const list = (...slugs: string[]) => slugs.map((slug, n) => ({ id: `w${n}`, slug }) as Workspace)
const draftKey = (slug: string) => workspaceKey('quorvel_comment_drafts', slug)

it('keeps the tabs and drafts of a workspace whose slug has changed while the application was closed', async () => {
  const firstRun = await renderHook(() => useWindowWorkspace(list('acme', 'rowing'), true))
  useTabStore.getState().switchWorkspace('acme', '/acme/projects')
  defaultStorage.setItem(draftKey('acme'), 'half a comment')
  await firstRun.unmount()

  const workspaces = list('fen', 'rowing')
  await renderHook(() => useWindowWorkspace(workspaces, true))
  const tabs = useTabStore.getState()
  expect(tabs.activeWorkspaceSlug).toBe('fen')
  expect(getActiveTab(tabs)?.url).toBe('/fen/projects')
  expect(defaultStorage.getItem(draftKey('fen'))).toBe('half a comment')
  expect(defaultStorage.getItem(draftKey('acme'))).toBeNull()
})
