import { api } from '@quorvel/core/api/client.ts'
import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import { isTaskMessageTaskId, taskMessagesOptions } from '@quorvel/core/chat/task-transcript.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import { AgentTranscriptDialog, type AgentTranscriptDialogProps } from './agent-transcript-dialog.tsx'
import { buildTimeline } from './build-timeline.ts'

const noMessages: TaskMessage[] = []

/**
 * Transcript of an active run. Realtime events add messages to the cache entry that this dialog observes. The whole list is fetched when the
 * dialog opens and when the run ends. It is merged into the entry, so that messages which arrived in the meantime aren't lost.
 */
export function LiveTranscriptDialog(props: Omit<AgentTranscriptDialogProps, 'open' | 'items' | 'onTranscriptPurged'>) {
  const { task, isLive } = props
  const cache = useQueryClient()
  const { data: messages = noMessages } = useQuery({ ...taskMessagesOptions(task.id), enabled: false })
  useEffect(() => {
    if (!isTaskMessageTaskId(task.id)) return undefined
    let isOver = false
    api.listTaskMessages(task.id).then(
      (fetched) => {
        if (!isOver) writeTaskMessageBatch(cache, task.id, fetched)
      },
      (error: unknown) => console.error('Could not load the transcript of a run', error),
    )
    return () => {
      isOver = true
    }
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- fetches again when the run ends
  }, [cache, task.id, isLive])
  const items = useMemo(() => buildTimeline(messages), [messages])
  return <AgentTranscriptDialog {...props} open items={items} />
}
