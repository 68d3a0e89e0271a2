import { api } from '@quorvel/core/api/client.ts'
import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import { isTaskMessageTaskId, taskMessagesOptions } from '@quorvel/core/chat/task-transcript.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { toast } from 'sonner'
import { TERMINAL_STATUSES } from '../run-statuses.ts'
import { AgentTranscriptDialog, type AgentTranscriptDialogProps } from './agent-transcript-dialog.tsx'
import { buildTimeline, UNREAD_TRANSCRIPT } from './build-timeline.ts'

const noMessages: TaskMessage[] = []

/**
 * Transcript of a run that hasn't ended. Realtime events add messages to the cache entry that this dialog observes. The
 * whole list is fetched when the dialog opens, and when the run starts or ends. It is merged into the entry, so that
 * messages which arrived in the meantime aren't lost.
 */
export function LiveTranscriptDialog(props: Omit<AgentTranscriptDialogProps, 'open' | 'items' | 'onTranscriptPurged'>) {
  const { task, isLive } = props
  const { t } = useT('agents')
  const cache = useQueryClient()
  const [hasFailed, setFailed] = useState(false)
  const { data: messages = noMessages } = useQuery({ ...taskMessagesOptions(task.id), enabled: false })
  const hasEnded = TERMINAL_STATUSES.has(task.status)
  const reportFailure = useEffectEvent((error: unknown) => {
    console.error('Could not load the transcript of a run', error)
    toast.error(t(($) => $.transcript.load_failed))
    setFailed(true)
  })
  useEffect(() => {
    if (!isTaskMessageTaskId(task.id)) return undefined
    let isOver = false
    api.listTaskMessages(task.id).then(
      (fetched) => {
        if (isOver) return
        writeTaskMessageBatch(cache, task.id, fetched)
        setFailed(false)
      },
      (error: unknown) => !isOver && reportFailure(error),
    )
    return () => {
      isOver = true
    }
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- fetches again when the run starts or ends
  }, [cache, task.id, isLive, hasEnded])
  const items = useMemo(() => buildTimeline(messages), [messages])
  return <AgentTranscriptDialog {...props} open items={hasFailed && items.length === 0 ? UNREAD_TRANSCRIPT : items} />
}
