import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Comment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { QueryClient } from '@tanstack/react-query'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useMemo, useState } from 'react'
import { signInAs } from '../../testing/sign-in-as.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'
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

/** Mocks the server for one issue. Tests can replace single responses. */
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
    getIssue: async () => ({ id: 'i', identifier: 'LRK-1', title: 'Offline edits are lost' }),
    previewCommentTriggers: async () => ({ agents: [] }),
    listQuickActions: async () => ({ quick_actions: [] }),
    createComment: async (...call: unknown[]): Promise<Comment> => {
      server.created.push(call)
      const id = `new-${server.created.length}`
      const [issue_id, content, , parent_id] = call as [string, string, string, string | undefined]
      server.entries = [...server.entries, comment(id, { content, parent_id, created_at: '2026-01-02T00:00:00Z' })]
      return {
        id,
        issue_id,
        content,
        parent_id: parent_id ?? null,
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

const navigation = stillNavigation({ pathname: `/${WORKSPACE}/issues/LRK-1` })

interface TimelinePageProps {
  issueId?: string
  highlightCommentId?: string
  highlightAppRequestId?: string
  onHighlightLanded?: () => void
  hasMinimap?: boolean
  /** A query cache for tests that read or change it. */
  cache?: QueryClient
}

/** Renders only the timeline. Mira is signed in. */
export function TimelinePage({ issueId = 'i', hasMinimap = false, cache, ...landing }: TimelinePageProps) {
  const [minimapElement, setMinimapElement] = useState<HTMLElement | null>(null)
  const minimap = useMemo(
    () => ({ element: minimapElement, description: { targetId: 'description', title: 'Offline edits', onJump() {} } }),
    [minimapElement],
  )
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const [client] = useState(() => {
    setCurrentWorkspace(WORKSPACE, WORKSPACE)
    signInAs('mira')
    return cache ?? testCache()
  })
  return (
    <WindowProviders client={client} navigation={navigation} slug={WORKSPACE}>
      <div
        ref={setScroller}
        data-tab-scroll-root=""
        style={{ height: 600, overflowY: 'auto', display: 'flex', flexDirection: 'column' }}
      >
        <IssueTimeline issueId={issueId} scroller={scroller} {...landing} {...(hasMinimap && { minimap })} />
      </div>
      <div ref={setMinimapElement} />
      <Toaster />
    </WindowProviders>
  )
}
