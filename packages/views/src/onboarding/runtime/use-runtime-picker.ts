import { refresh } from '@quorvel/core/cache/entries.ts'
import { getCurrentSlug } from '@quorvel/core/platform/workspace-identity.ts'
import { useWS, useWSEvent } from '@quorvel/core/realtime/ws-context.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

const POLL_MS = 2000
const none: AgentRuntime[] = []

/** The signed-in user's runtimes. They are polled until there is at least one, and then followed by events. */
export function useRuntimePicker(wsId: string, wsSlug: string) {
  const client = useQueryClient()
  const { getStatus } = useWS()
  // The connection belongs to the current workspace, which a new one becomes only after this step. Without its events,
  // polling goes on, so that a second tool shows up, too.
  const hasEvents = () => getStatus() === 'connected' && getCurrentSlug() === wsSlug
  const { data: runtimes = none } = useQuery({
    ...runtimeListOptions(wsId, 'me', wsSlug),
    refetchInterval: ({ state }) => (state.data?.length && hasEvents() ? false : POLL_MS),
  })
  useWSEvent('daemon:register', () => refresh(client, runtimeKeys.all(wsId)))
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const usual = runtimes.find(({ status }) => status === 'online') ?? runtimes[0]
  // Selects automatically only once, so that a runtime which registers later doesn't replace the selection.
  if (selectedId === null && usual) setSelectedId(usual.id)
  return {
    runtimes,
    selectedId,
    selected: runtimes.find(({ id }) => id === selectedId),
    setSelectedId,
    hasRuntimes: runtimes.length > 0,
  }
}
