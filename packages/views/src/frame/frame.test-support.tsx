import { createAuthStore, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { createChatStore, registerChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import type { MemberRole, Workspace } from '@quorvel/core/types/workspace.ts'
import { useState, type ReactNode } from 'react'
import { vi } from 'vitest'
import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'

const workspace = (id: string, fields: Partial<Workspace> = {}): Workspace => ({
  id,
  slug: id,
  name: id.toUpperCase(),
  issue_prefix: 'ABC',
  ...fields,
})

/**
 * Creates a fake server and a signed-in user, whose current workspace is "home" and who also belongs to "club". Returns
 * the server's mocked methods.
 */
export function serveFrame({ role = 'owner' }: { role?: MemberRole } = {}) {
  setCurrentWorkspace('home', 'home')
  const workspaces = [workspace('home'), workspace('club')]
  const server = useFakeApi({
    getBaseUrl: () => 'https://team.example',
    listWorkspaces: async () => [...workspaces],
    listMembers: async () => [{ id: 'm', user_id: 'me', name: 'Mira', email: 'mira@team.example', role }],
    listMyInvitations: async () => [],
    getInboxUnreadSummary: async () => [
      { workspace_id: 'home', count: 3 },
      { workspace_id: 'club', count: 1 },
    ],
    listInbox: async () => [],
    listChatSessions: async () => [],
    listIssueViews: async () => [],
    listProjects: async () => ({ projects: [], total: 0 }),
    listIssueStatuses: async () => ({ statuses: [], total: 0 }),
    setWorkspacePinned: vi.fn(async (id: string, pinned: boolean) => {
      const pinned_at = pinned ? '2026-01-01T00:00:00Z' : null
      workspaces.find((entry) => entry.id === id)!.pinned_at = pinned_at
      return { pinned_at }
    }),
  })
  const auth = createAuthStore({ api: server as never, storage: defaultStorage })
  auth.setState({ user: { id: 'me', email: 'mira@team.example', name: 'Mira' }, status: 'authenticated' })
  registerAuthStore(auth)
  registerChatStore(createChatStore({ storage: defaultStorage }))
  return server
}

interface FrameHarnessProps {
  /** The initial URL. */
  at?: string
  navigation?: Partial<NavigationAdapter>
  children: ReactNode
}

/**
 * Provides the context that the frame needs, with working navigation. The attribute `data-at` contains the current URL.
 */
export function FrameHarness({ at = '/home/issues', navigation, children }: FrameHarnessProps) {
  const [client] = useState(testCache)
  const [url, setUrl] = useState(at)
  const { pathname, suffix } = splitTabUrl(url)
  // The functions keep their identity when the URL changes, like those of a real window.
  const [functions] = useState(() => stillNavigation({ push: setUrl, replace: setUrl, openInNewTab: () => {} }))
  const adapter = { ...functions, pathname, searchParams: new URLSearchParams(suffix), ...navigation }
  return (
    <WindowProviders client={client} navigation={adapter} slug="home">
      <div data-at={url} data-testid="window">
        {children}
      </div>
    </WindowProviders>
  )
}
