import { api } from '@quorvel/core/api/client.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { useCreateComment } from '@quorvel/core/issues/mutations/comments.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'

/** Posts an undelivered comment again, so that it starts only the agent that should have received it. */
export function useResendSteer(issueId: string, { id, content = '', parent_id }: TimelineEntry, agentId?: string) {
  const { t } = useT('issues')
  const cache = useQueryClient()
  const { mutateAsync: create } = useCreateComment(issueId)
  const [state, setState] = useState<'idle' | 'sending' | 'sent'>('idle')
  const resend = async () => {
    if (state !== 'idle') return
    setState('sending')
    try {
      const { agents } = await cache.fetchQuery({
        queryKey: [...issueKeys.commentTriggerPreview(issueId), parent_id ?? '', '', `resend:${id}`],
        queryFn: () => api.previewCommentTriggers(issueId, content, parent_id),
        staleTime: 0,
      })
      if (!agentId || !agents.some((agent) => agent.id === agentId))
        throw new Error('The comment no longer wakes the agent')
      const others = agents.flatMap((agent) => (agent.id === agentId ? [] : agent.id))
      await create({
        content,
        type: 'comment',
        ...(parent_id && { parentId: parent_id }),
        ...(others.length > 0 && { suppressAgentIds: others }),
      })
      setState('sent')
    } catch {
      toast.error(t(($) => $.inline_run.steer_resend_failed))
      setState('idle')
    }
  }
  return { resend: () => void resend(), state }
}
