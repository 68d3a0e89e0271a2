import type { QueryClient } from '@tanstack/react-query'
import { refresh, writeEntry } from '../cache/entries.ts'
import { issueKeys } from '../issues/keys.ts'
import { createLogger } from '../logger.ts'
import { clearWorkspaceStorage, defaultStorage } from '../platform/storage.ts'
import { getCurrentSlug, getCurrentWsId } from '../platform/workspace-identity.ts'
import { forgetLocalSearchIndex } from '../search/local-index.ts'
import type { Workspace } from '../types/workspace.ts'
import { useGitHubConnectionStore } from '../source-control/github-connection-store.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { isWorkspaceDeletePending, relocateAfterWorkspaceLoss } from '../workspace/workspace-loss.ts'
import type { Handler, RealtimeFamily } from './family.ts'

const logger = createLogger('realtime')

const workspacesOf = (cache: QueryClient) => cache.getQueryData<Workspace[]>(workspaceKeys.list()) ?? []

export function applyWorkspaceUpdatedToCache(
  cache: QueryClient,
  { workspace }: { workspace?: Partial<Workspace> },
): void {
  if (!workspace?.id) return
  const { id, issue_prefix } = workspace
  const held = workspacesOf(cache).find((candidate) => candidate.id === id)
  // Identifiers contain the workspace's prefix, so cached issues must be refetched when it changes.
  if (!held || (issue_prefix !== undefined && held.issue_prefix !== issue_prefix)) refresh(cache, issueKeys.all(id))
  if (held)
    writeEntry<Workspace[]>(cache, workspaceKeys.list(), (list) =>
      // Each member has their own pins, but the event is the same for all, so the cached value is kept.
      list?.map((item) => (item.id === id ? { ...item, ...workspace, pinned_at: item.pinned_at } : item)),
    )
  else refresh(cache, workspaceKeys.list())
}

/** Workspaces and their members. */
export const workspaceEvents: RealtimeFamily = {
  inWorkspace(ws) {
    const [workspaces, id] = workspaceKeys.members(ws)
    return [[workspaces, id]]
  },
  everywhere: [workspaceKeys.list(), workspaceKeys.myInvitations()],

  attach({ cache, userId, notify }) {
    /** Leaves a workspace to which the user has lost access. */
    const leave = (ws: string, why: string, notice: string) => {
      logger.warn(why)
      notify(notice)
      relocateAfterWorkspaceLoss(ws)
    }
    const onInvitations: Handler = (_event, { ws, actorId, type }) => {
      if (ws) refresh(cache, workspaceKeys.invitations(ws))
      if (ws && type === 'invitation:accepted') refresh(cache, workspaceKeys.members(ws))
      // An answer only changes the invitations of the person who gave it. A new or withdrawn invitation can be for this
      // user, although somebody else has caused the event.
      const isAnswer = type === 'invitation:accepted' || type === 'invitation:declined'
      if (!isAnswer || (actorId && actorId === userId())) refresh(cache, workspaceKeys.myInvitations())
    }

    return {
      atOnce: {
        'workspace:updated': (event: { workspace?: Partial<Workspace> }) => applyWorkspaceUpdatedToCache(cache, event),

        'workspace:deleted': ({ workspace_id }: { workspace_id?: string }) => {
          if (!workspace_id || isWorkspaceDeletePending(workspace_id)) return
          forgetLocalSearchIndex(workspace_id)
          const slug = workspacesOf(cache).find(({ id }) => id === workspace_id)?.slug
          if (slug) clearWorkspaceStorage(defaultStorage, slug)
          refresh(cache, workspaceKeys.list())
          if (workspace_id === getCurrentWsId())
            leave(workspace_id, 'current workspace deleted, switching', 'This workspace was deleted')
        },

        'member:removed': ({ user_id, workspace_id }: { user_id?: string; workspace_id?: string }, { ws }) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
          if (!user_id || user_id !== userId()) return
          const [current, slug] = [getCurrentWsId(), getCurrentSlug()]
          const lost = workspace_id ?? current
          if (lost) forgetLocalSearchIndex(lost)
          refresh(cache, workspaceKeys.list())
          if (!current || !slug || lost !== current) return
          clearWorkspaceStorage(defaultStorage, slug)
          leave(current, 'removed from workspace, switching', 'You were removed from this workspace')
        },

        'member:added': (
          { member, workspace_name }: { member?: { user_id?: string }; workspace_name?: string },
          { ws },
        ) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
          if (!member?.user_id || member.user_id !== userId()) return
          refresh(cache, workspaceKeys.list())
          refresh(cache, workspaceKeys.myInvitations())
          notify(`You joined ${workspace_name || 'a workspace'}`)
        },

        'member:updated': (_event, { ws }) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
        },
        'invitation:*': onInvitations,
        'github_installation:created': (event) => useGitHubConnectionStore.getState().complete(event),
      },
    }
  },
}
