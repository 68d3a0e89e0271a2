import { api } from '@quorvel/core/api/client.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useCreateComment } from '@quorvel/core/issues/mutations/comments.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useQueryClient } from '@tanstack/react-query'
import { toast } from 'sonner'
import { create } from 'zustand'

/**
 * The state of each comment that was posted again, by its id and that of the run that didn't receive it. Kept outside the comment's row,
 * which unmounts when it is scrolled away.
 */
const useResends = create<Readonly<Record<string, 'idle' | 'sending' | 'sent'>>>()(() => ({}))

/** Posts an undelivered comment again, so that it starts only the agent that should have received it. */
export function useResendSteer(
  issueId: string,
  { id, content = '', parent_id }: TimelineEntry,
  taskId: string,
  agentId?: string,
) {
  const { t } = useT('issues')
  const cache = useQueryClient()
  const { mutateAsync: post } = useCreateComment(issueId)
  const key = `${id} ${taskId}`
  const state = useResends((resends) => resends[key] ?? 'idle')
  const resend = async () => {
    if (state !== 'idle') return
    useResends.setState({ [key]: 'sending' })
    try {
      const { agents } = await cache.fetchQuery({
        queryKey: [...issueKeys.commentTriggerPreview(issueId), parent_id ?? '', '', `resend:${id}`],
        queryFn: () => api.previewCommentTriggers(issueId, content, parent_id),
        staleTime: 0,
      })
      if (!agentId || !agents.some((agent) => agent.id === agentId))
        throw new Error('The comment no longer wakes the agent')
      const others = agents.flatMap((agent) => (agent.id === agentId ? [] : agent.id))
      await post({
        content,
        type: 'comment',
        ...(parent_id && { parentId: parent_id }),
        ...(others.length > 0 && { suppressAgentIds: others }),
      })
      useResends.setState({ [key]: 'sent' })
    } catch {
      toast.error(t(($) => $.inline_run.steer_resend_failed))
      useResends.setState({ [key]: 'idle' })
    }
  }
  return { resend: () => void resend(), state }
}
