import { refresh } from '@quorvel/core/cache/entries.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWSEvent, useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'

const daemonIdsOf = (runtimes: readonly AgentRuntime[]) => new Set(runtimes.flatMap(({ daemon_id }) => daemon_id || []))

/** Waits until a machine that is new to the user comes online, and returns the id of its runtime. */
export function useNewMachine(workspaceId: string, userId: string | undefined): string | undefined {
  const client = useQueryClient()
  const slug = useWorkspaceSlug()
  const [openedAt] = useState(Date.now)
  const [knownDaemonIds, setKnown] = useState<ReadonlySet<string>>()
  const [found, setFound] = useState<string>()
  const isWaiting = userId !== undefined && found === undefined
  const { data, dataUpdatedAt, isFetching, isSuccess } = useQuery({
    ...runtimeListOptions(workspaceId, 'me', slug),
    enabled: isWaiting,
    refetchOnMount: 'always',
  })

  // Ignore the cached list: it may lack machines that the user already has, which would then look new.
  const isCurrent = isWaiting && isSuccess && !isFetching && dataUpdatedAt >= openedAt
  if (isCurrent && !knownDaemonIds) setKnown(daemonIdsOf(data))
  if (isCurrent && knownDaemonIds) {
    const runtime = data.find(
      ({ workspace_id, owner_id, runtime_mode, status, daemon_id, metadata }) =>
        workspace_id === workspaceId &&
        owner_id === userId &&
        runtime_mode === 'local' &&
        status === 'online' &&
        daemon_id &&
        !knownDaemonIds.has(daemon_id) &&
        metadata?.['pending_custom_runtime'] !== true &&
        metadata?.['runtime_profile_registration_error'] !== true,
    )
    if (runtime) setFound(runtime.id)
  }

  /** Set if a machine registered during the first request, whose response may or may not include it. The list is then fetched again. */
  const owesRefresh = useRef(false)
  const look = () => {
    if (!isWaiting) return
    if (!knownDaemonIds && isFetching) owesRefresh.current = true
    else refresh(client, runtimeKeys.all(workspaceId))
  }
  useWSEvent('daemon:register', look)
  useWSReconnect(look)
  useEffect(() => {
    if (!isWaiting || isFetching || !owesRefresh.current) return
    owesRefresh.current = false
    refresh(client, runtimeKeys.all(workspaceId))
  }, [isWaiting, isFetching, client, workspaceId])
  return found
}
