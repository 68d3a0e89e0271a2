import { registerAuthStore, type AuthState } from '@quorvel/core/auth/auth-store.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import english from '@quorvel/core/locales/en.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Comment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { Toaster } from '@quorvel/ui/components/ui/sonner.tsx'
import { TooltipProvider } from '@quorvel/ui/components/ui/tooltip.tsx'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useState } from 'react'
import { createStore } from 'zustand'
import type { NavigationAdapter } from '../../navigation/navigation-adapter.ts'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { IssueTimeline } from './issue-timeline.tsx'

const WORKSPACE = 'larkwing'

export const comment = (id: string, fields: Partial<TimelineEntry> = {}): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: 'member',
  actor_id: 'mira',
  content: `Text of ${id}`,
  comment_type: 'comment',
  created_at: '2026-01-01T09:00:00Z',
  revision: 1,
  ...fields,
})

/** The server of one issue. What a test gives takes the place of its answers. */
export function serveTimeline(entries: TimelineEntry[], answers: Record<string, unknown> = {}) {
  const server = {
    entries,
    created: [] as unknown[][],
  }
  useFakeApi({
    getBaseUrl: () => 'https://larkwing.example',
    listIssueTimeline: async () => structuredClone(server.entries),
    listTasksByIssue: async () => [],
    listMembers: async () => [{ id: 'm', user_id: 'mira', name: 'Mira Halvorsen', role: 'member' }],
    listAgents: async () => [],
    listSquads: async () => [],
    listWorkspaces: async () => [],
    listIssueStatuses: async () => ({ statuses: [], total: 0 }),
    getIssue: async () => undefined,
    previewCommentTriggers: async () => ({ agents: [] }),
    createComment: async (...call: unknown[]): Promise<Comment> => {
      server.created.push(call)
      const id = `new-${server.created.length}`
      const [issue_id, content, , parent_id] = call as [string, string, string, string | undefined]
      server.entries = [...server.entries, comment(id, { content, parent_id, created_at: '2026-01-02T00:00:00Z' })]
      return {
        id,
        issue_id,
        content,
        author_type: 'member',
        author_id: 'mira',
        created_at: '2026-01-02T00:00:00Z',
        revision: 1,
      }
    },
    ...answers,
  })
  return server
}

const navigation: NavigationAdapter = {
  push: () => {},
  replace: () => {},
  back: () => {},
  pathname: `/${WORKSPACE}/issues/LRK-1`,
  searchParams: new URLSearchParams(),
  hash: '',
  getShareableUrl: (path) => `https://larkwing.example${path}`,
}
const texts = { en: english }

/** The timeline in a page of its own, as Mira sees it. */
export function TimelinePage({ issueId = 'i', highlightCommentId }: { issueId?: string; highlightCommentId?: string }) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const [client] = useState(() => {
    setCurrentWorkspace(WORKSPACE, WORKSPACE)
    registerAuthStore(createStore<AuthState>()(() => ({ user: { id: 'mira' } as User }) as AuthState))
    return new QueryClient({ defaultOptions: { queries: { retry: false, staleTime: Infinity } } })
  })
  return (
    <I18nProvider locale="en" resources={texts}>
      <QueryClientProvider client={client}>
        <NavigationProvider value={navigation}>
          <WorkspaceSlugProvider slug={WORKSPACE}>
            <TooltipProvider>
              <div
                ref={setScroller}
                data-tab-scroll-root=""
                style={{ height: 600, overflowY: 'auto', display: 'flex', flexDirection: 'column' }}
              >
                <IssueTimeline issueId={issueId} scroller={scroller} highlightCommentId={highlightCommentId} />
              </div>
              <Toaster />
            </TooltipProvider>
          </WorkspaceSlugProvider>
        </NavigationProvider>
      </QueryClientProvider>
    </I18nProvider>
  )
}
