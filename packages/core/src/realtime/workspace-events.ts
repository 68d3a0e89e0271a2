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
import type { Handler, NoticeText, RealtimeFamily, Sync } from './family.ts'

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

/** Deletes what this device has stored of a workspace, whether or not a window shows it. */
function forgetWorkspace(cache: QueryClient, ws: string): void {
  forgetLocalSearchIndex(ws)
  const slug = ws === getCurrentWsId() ? getCurrentSlug() : workspacesOf(cache).find(({ id }) => id === ws)?.slug
  if (slug) clearWorkspaceStorage(defaultStorage, slug)
}

/**
 * Removes a workspace to which the user has lost access from the cached list. A window that shows it moves to another
 * one, and the notice tells why.
 */
function loseWorkspace({ cache, notify }: Sync, ws: string, notice: NoticeText | undefined): void {
  const isCurrent = ws === getCurrentWsId()
  const name = workspacesOf(cache).find(({ id }) => id === ws)?.name
  writeEntry<Workspace[]>(cache, workspaceKeys.list(), (list) => list?.filter(({ id }) => id !== ws))
  refresh(cache, workspaceKeys.list())
  if (!isCurrent) return
  if (notice) notify(notice, name)
  relocateAfterWorkspaceLoss(ws)
}

/** Workspaces and their members. */
export const workspaceEvents: RealtimeFamily = {
  inWorkspace: (ws) => [workspaceKeys.all(ws)],
  everywhere: [workspaceKeys.list(), workspaceKeys.myInvitations()],

  attach(sync) {
    const { cache, userId, notify } = sync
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
          forgetWorkspace(cache, workspace_id)
          if (workspace_id === getCurrentWsId()) logger.warn('current workspace deleted, switching')
          loseWorkspace(sync, workspace_id, (t) => t(($) => $.workspace_notices.deleted))
        },

        'member:removed': ({ user_id, workspace_id }: { user_id?: string; workspace_id?: string }, { ws, actorId }) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
          if (!user_id || user_id !== userId()) return
          const current = getCurrentWsId()
          const lost = workspace_id ?? current
          if (!lost) return
          forgetWorkspace(cache, lost)
          if (lost === current) logger.warn('removed from workspace, switching')
          const hasLeft = actorId === user_id
          loseWorkspace(sync, lost, hasLeft ? undefined : (t) => t(($) => $.workspace_notices.removed))
        },

        'member:added': (
          { member, workspace_name }: { member?: { user_id?: string }; workspace_name?: string },
          { ws },
        ) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
          if (!member?.user_id || member.user_id !== userId()) return
          refresh(cache, workspaceKeys.list())
          refresh(cache, workspaceKeys.myInvitations())
          notify((t) =>
            workspace_name
              ? t(($) => $.workspace_notices.joined, { name: workspace_name })
              : t(($) => $.workspace_notices.joined_unnamed),
          )
        },

        'member:updated': (_event, { ws }) => {
          if (ws) refresh(cache, workspaceKeys.members(ws))
          refresh(cache, issueKeys.timelineAll()) // contains names of members
        },
        'invitation:*': onInvitations,
        'github_installation:created': (event) => useGitHubConnectionStore.getState().complete(event),
      },
    }
  },
}
