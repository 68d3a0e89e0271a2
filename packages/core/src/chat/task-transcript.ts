import { queryOptions, useQuery, type UseQueryResult } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { api } from '../api/client.ts'
import type { TaskMessage } from '../types/task.ts'
import { mergeTaskMessages } from './cache/task-messages.ts'
import { chatKeys } from './keys.ts'

/** Whether an id can belong to a run that has a transcript. */
export const isTaskMessageTaskId = (id: string | null | undefined): id is string => Boolean(id)

/** A run's transcript. Realtime events add lines to the same entry while a screen shows it. */
export const taskMessagesOptions = (taskId: string) =>
  queryOptions({
    queryKey: chatKeys.taskMessages(taskId),
    queryFn: async ({ client, queryKey }): Promise<TaskMessage[]> => {
      const readHeld = () => client.getQueryData<TaskMessage[]>(queryKey) ?? []
      const lastHeld = readHeld().at(-1)?.seq ?? -Infinity
      const messages = await api.listTaskMessages(taskId)
      // The response may lack lines that arrived as events during the request.
      const since = Math.max(lastHeld, messages.at(-1)?.seq ?? -Infinity)
      return mergeTaskMessages(
        messages,
        readHeld().filter(({ seq }) => seq > since),
      )
    },
  })

/** Loads a transcript when the component mounts, and again when the run is no longer live. */
export function useTaskMessages(
  taskId: string | null | undefined,
  isLive: boolean,
  enabled = true,
): UseQueryResult<TaskMessage[]> {
  const isEnabled = enabled && isTaskMessageTaskId(taskId)
  const query = useQuery({
    ...taskMessagesOptions(taskId ?? ''),
    enabled: isEnabled,
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  })
  const { refetch } = query
  const previous = useRef({ taskId, isLive, isEnabled })
  useEffect(() => {
    const before = previous.current
    previous.current = { taskId, isLive, isEnabled }
    // Lines that arrived while nothing observed the entry are missing, although it counts as fresh.
    const isIncomplete = !before.isEnabled || before.taskId !== taskId || (before.isLive && !isLive)
    if (isEnabled && isIncomplete) void refetch({ cancelRefetch: false })
  }, [taskId, isLive, isEnabled, refetch])
  return query
}
