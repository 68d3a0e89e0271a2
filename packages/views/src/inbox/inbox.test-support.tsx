import { createAuthStore, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { SidebarProvider } from '@quorvel/ui/components/sidebar.tsx'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useState, type ReactNode } from 'react'
import { vi } from 'vitest'
import { PanelBody } from '../layout/list-column/panel-body.tsx'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import InboxPage from './screens/inbox.tsx'
import { InboxSection } from './section/inbox-section.tsx'
import { useInboxSectionRows } from './section/use-inbox-section-rows.ts'

/** Creates a notification without an issue, so that tests don't need the issue's page. A higher `minute` makes it newer. */
export const notice = (id: string, minute: number, more: Partial<InboxItem> = {}): InboxItem => ({
  id,
  workspace_id: 'home',
  recipient_type: 'member',
  recipient_id: 'me',
  type: 'autopilot_paused',
  title: `Notice ${id}`,
  issue_id: null,
  actor_type: 'system',
  actor_id: null,
  read: false,
  archived: false,
  created_at: new Date(2026, 0, 2, 9, minute).toISOString(),
  ...more,
})

/** Creates a fake server with these notifications. Returns its mocked methods, so that a test can make one fail. */
export function serveInbox(notices: InboxItem[]) {
  setCurrentWorkspace('home', 'home')
  useInboxFilterStore.setState(useInboxFilterStore.getInitialState(), true)
  useInboxSelectionStore.setState(useInboxSelectionStore.getInitialState(), true)
  let items = notices
  const change = (ids: readonly string[], fields: Partial<InboxItem>) => {
    items = items.map((item) => (ids.includes(item.id) ? { ...item, ...fields } : item))
  }
  const live = () => items.filter(({ archived }) => !archived)
  const server = useFakeApi({
    getBaseUrl: () => 'https://team.example',
    listMembers: async () => [{ id: 'm', user_id: 'me', name: 'Mira', email: 'mira@team.example', role: 'owner' }],
    listAgents: async () => [],
    listSquads: async () => [],
    listIssueStatuses: async () => ({ statuses: [], total: 0 }),
    getAgentTaskSnapshot: async () => [],
    getNotificationPreferences: async () => ({ workspace_id: 'home', preferences: {}, auto_archive_prompt: true }),
    resolveAutoArchivePrompt: vi.fn(async (preferences: Record<string, string>) => ({
      workspace_id: 'home',
      preferences,
      auto_archive_prompt: false,
    })),
    listInbox: vi.fn(async () => live()),
    listSnoozedInbox: vi.fn(async () => []),
    getInboxUnreadSummary: async () => [{ workspace_id: 'home', count: live().filter(({ read }) => !read).length }],
    listArchivedInboxPage: vi.fn(async () => ({
      items: items.filter(({ archived }) => archived),
      nextCursor: null as string | null,
    })),
    markInboxRead: vi.fn(async (id: string) => change([id], { read: true })),
    markInboxUnread: vi.fn(async (id: string) => change([id], { read: false })),
    archiveInbox: vi.fn(async (id: string) => change([id], { archived: true })),
    unarchiveInbox: vi.fn(async (id: string) => change([id], { archived: false })),
    unarchiveInboxBatch: vi.fn(async (ids: string[]) => change(ids, { archived: false })),
    deleteInbox: vi.fn(async (id: string) => void (items = items.filter((item) => item.id !== id))),
    archiveAllInbox: vi.fn(async () => {
      const taken = live().map(({ id }) => id)
      change(taken, { archived: true })
      return { count: taken.length }
    }),
  })
  const auth = createAuthStore({ api: server as never, storage: defaultStorage })
  auth.setState({ user: { id: 'me', email: 'mira@team.example', name: 'Mira' }, status: 'authenticated' })
  registerAuthStore(auth)
  return { ...server, change }
}

interface InboxWindowProps {
  at?: string
  isPanelOpen?: boolean
  /** Rendered next to the inbox section and the page. */
  children?: ReactNode
}

/** Renders the inbox section next to the inbox page. The attribute `data-at` contains the current URL. */
export function InboxWindow({ at = '/home/inbox', isPanelOpen = true, children }: InboxWindowProps) {
  const [client] = useState(testCache)
  const [url, setUrl] = useState(at)
  const { pathname, suffix } = splitTabUrl(url)
  const searchParams = new URLSearchParams(suffix)
  const navigation = stillNavigation({ push: setUrl, replace: setUrl, pathname, searchParams, openInNewTab: () => {} })
  return (
    <WindowProviders client={client} navigation={navigation} slug="home">
      <div data-testid="window" data-at={url} style={{ display: 'flex', height: 700 }}>
        <aside style={{ width: 264 }}>
          <PanelBody>
            <Section pathname={pathname} openKey={searchParams.get('view') ? null : searchParams.get('issue')} />
          </PanelBody>
        </aside>
        <main style={{ flex: 1 }}>
          <SidebarProvider open={isPanelOpen}>{pathname === '/home/inbox' && <InboxPage />}</SidebarProvider>
        </main>
      </div>
      {children}
      <Toaster />
    </WindowProviders>
  )
}

const Section = ({ pathname, openKey }: { pathname: string; openKey: string | null }) => (
  <InboxSection wsId="home" rows={useInboxSectionRows('home', openKey)} pathname={pathname} />
)
