import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { issueTasksOptions, issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { resolveIssueSlashSkills, skillsOf } from '@quorvel/core/issues/timeline/slash-targets.ts'
import {
  commentTriggerPreviewSignature,
  type TriggerPreviewResult,
} from '@quorvel/core/issues/timeline/use-comment-trigger-preview.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import { memberListOptions, useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { toast } from 'sonner'
import type { QuickActionMenu } from '../../../editor/extensions/slash/quick-action-menu.ts'
import { buildQuickActionBody } from '../../quick-actions/build-quick-action-body.ts'

interface QuickActionMenuOptions {
  /** If false, nothing is fetched. */
  enabled?: boolean
  /** The id of the comment that a reply answers. */
  parentId?: string | undefined
  /** Whether the comment that a reply answers was deleted. */
  targetMissing?: boolean
  triggerPreview: Pick<TriggerPreviewResult, 'agents' | 'isCurrent'>
  /** The text that `triggerPreview` is about. */
  previewContent?: string
}

/** The entries of a comment's "/" menu: quick actions, and the skills of the agents that will receive the comment. */
export function useQuickActionMenu(
  issueId: string,
  { enabled = true, parentId, targetMissing = false, triggerPreview, previewContent = '' }: QuickActionMenuOptions,
): QuickActionMenu {
  const { t } = useT('issues')
  const cache = useQueryClient()
  const userId = useAuthStore(({ user }) => user?.id) ?? null
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const place = enabled && !isGuest ? ws : ''
  const { actions } = useActiveQuickActions(place)
  const issue = useIssue(place, issueId)
  const { data: agents } = useQuery(agentListOptions(place))
  const { data: squads } = useQuery(squadListOptions(place))
  const { data: members } = useQuery(memberListOptions(place))
  const isPreviewed = triggerPreview.isCurrent && commentTriggerPreviewSignature(previewContent) !== 'empty'
  const previewed = isPreviewed ? triggerPreview.agents : undefined
  return useMemo(
    () => ({
      getQuickActions: () =>
        actions.map(({ id, name, description }) => ({ id, name, ...(description && { description }) })),
      getQuickActionContent(id) {
        const action = actions.find((one) => one.id === id)
        if (!action) return ''
        const body = buildQuickActionBody(action)
        if (body === null) toast.error(t(($) => $.comment.trigger_blocked_target_unavailable))
        return body ?? ''
      },
      getSkills(editor) {
        if (place === '' || issueId === '' || targetMissing) return []
        if (previewed) return skillsOf(previewed.flatMap(({ id }) => agents?.find((agent) => agent.id === id) ?? []))
        return resolveIssueSlashSkills(editor.state.doc, {
          issue,
          agents: agents ?? [],
          squads: squads ?? [],
          members: members ?? [],
          userId,
          parentId,
          timeline: cache.getQueryData(issueTimelineOptions(issueId).queryKey),
          tasks: cache.getQueryData(issueTasksOptions(issueId).queryKey),
        })
      },
    }),
    [actions, agents, cache, issue, issueId, members, parentId, place, previewed, squads, t, targetMissing, userId],
  )
}
