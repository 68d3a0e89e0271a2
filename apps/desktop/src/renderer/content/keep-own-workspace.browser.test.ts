import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { keepOwnWorkspace } from './keep-own-workspace.ts'
import { rememberWindowWorkspace } from './window-workspaces.ts'

const shown = () => useTabStore.getState().activeWorkspaceSlug
const closeWindow = vi.fn<() => void>()

/** Sets what the other main windows show. */
function setOthers(others: string[]) {
  window.desktopAPI = {
    windowContext: { kind: 'main' },
    getOtherWindowWorkspaces: () => others,
    focusWorkspaceWindow: (slug) => others.includes(slug),
    closeWindow,
  } as Partial<DesktopAPI> as typeof window.desktopAPI
}

beforeEach(() => {
  closeWindow.mockReset()
  useTabStore.getState().reset()
})
afterEach(() => {
  rememberWindowWorkspace(null)
  delete window.desktopAPI
})

it.each([
  { when: 'it is still there', active: 'acme', others: ['acme'], is: 'acme' },
  { when: 'its workspace is gone and others show the first one', active: 'gone', others: ['acme'], is: 'rowing' },
  { when: 'its session showed it last', active: null, last: 'garden', others: [], is: 'garden' },
  {
    when: 'another window has taken over what its session showed',
    active: null,
    last: 'acme',
    others: ['acme'],
    is: 'rowing',
  },
])('a window shows $is when $when', ({ active, last, others, is }) => {
  // Tabs that other windows have stored. They must not decide what this window shows.
  useTabStore.getState().switchWorkspace('acme')
  if (active !== null) useTabStore.getState().switchWorkspace(active)
  else useTabStore.getState().reset()
  rememberWindowWorkspace(last ?? null)
  setOthers(others)
  keepOwnWorkspace(['acme', 'rowing', 'garden'].map((slug) => ({ slug }) as Workspace))
  expect(shown()).toBe(is)
  expect(Object.keys(useTabStore.getState().byWorkspace)).not.toContain('gone')
  expect(closeWindow).not.toHaveBeenCalled()
})

it('a window whose workspace is gone closes when others show all that are left', () => {
  useTabStore.getState().switchWorkspace('gone')
  setOthers(['acme'])
  keepOwnWorkspace([{ slug: 'acme' } as Workspace])
  expect(closeWindow).toHaveBeenCalledOnce()
  expect(shown()).toBe('gone')
})

it('sends no more requests to the last workspace once it is gone', () => {
  setCurrentWorkspace('gone', 'w1')
  setOthers([])
  keepOwnWorkspace([])
  expect(getCurrentSlug()).toBeNull()
})
