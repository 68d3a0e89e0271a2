import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import type { RuntimeUpdate } from '@quorvel/core/api/endpoints/runtimes.ts'
import { sameReleaseVersion } from '@quorvel/core/runtimes/cli-version.ts'
import { fetchLatestVersion } from '@quorvel/core/runtimes/latest-tool-release.ts'
import { queryOptions, skipToken, useMutation, useQuery, useQueryClient, type QueryClient } from '@tanstack/react-query'

export type UpdateNote = 'expired' | 'busy' | 'another_update' | 'cancel_failed' | 'cancel_conflict' | 'initiate_failed'

const UNFINISHED = new Set(['pending', 'running', 'scheduled'])
export const isUnfinished = ({ status }: RuntimeUpdate): boolean => UNFINISHED.has(status)

/** Returns a neutral note for a failure that the machine didn't cause, which is shown instead of an error. */
export function neutralFailure({ status, error }: RuntimeUpdate): UpdateNote | undefined {
  if (status === 'expired') return 'expired'
  if (status !== 'failed') return undefined
  if (error.includes('agent work is starting or still active')) return 'busy'
  return error.includes('already in progress') || error.includes('already queued or in progress')
    ? 'another_update'
    : undefined
}

const orNothing = <Answer>(question: Promise<Answer>) => question.catch(() => null)

const updateKey = (runtimeId: string | undefined) => ['runtime-update', runtimeId]

/** The update that a machine is doing or that has just ended. Null if there is none. */
function updateOptions(client: QueryClient, runtimeId: string | undefined, currentVersion: string | null) {
  const queryKey = updateKey(runtimeId)
  // The machine can report its new version before the server marks the update as finished.
  const withVersion = (held: RuntimeUpdate | null): RuntimeUpdate | null =>
    held?.status === 'running' && currentVersion && sameReleaseVersion(currentVersion, held.target_version)
      ? { ...held, status: 'completed', output: `Updated to ${held.target_version}` }
      : held
  return queryOptions({
    queryKey,
    queryFn: runtimeId
      ? async () => {
          const held = withVersion(client.getQueryData<RuntimeUpdate | null>(queryKey) ?? null)
          if (held?.status === 'completed') return null
          if (held && isUnfinished(held)) return api.getUpdateResult(runtimeId, held.id)
          return (await api.getActiveUpdate(runtimeId)) ?? held
        }
      : skipToken,
    select: withVersion,
    refetchInterval({ state }) {
      const held = withVersion(state.data ?? null)
      if (held?.status === 'completed') return 5000 // how long it is shown
      if (!held || !isUnfinished(held)) return false
      return held.status === 'scheduled' ? 10_000 : 2000
    },
    retry: false,
    gcTime: 0, // A failure is no longer shown when the page is opened again.
  })
}

/** Starts, tracks and cancels the update of a machine's command-line tool. */
export function useToolUpdate(runtimeId: string | undefined, currentVersion: string | null) {
  const client = useQueryClient()
  const { data: update = null } = useQuery(updateOptions(client, runtimeId, currentVersion))
  const { data: latest } = useQuery({
    queryKey: ['tool-release'],
    queryFn: async () => (await fetchLatestVersion()) ?? null,
    staleTime: 0, // `fetchLatestVersion` decides how long a version is kept.
  })

  /** Replaces the shown update. Ignores a response that is on its way, because it is about the old one. */
  const hold = async (id: string, next: RuntimeUpdate | null) => {
    const queryKey = updateKey(id)
    await client.cancelQueries({ queryKey })
    client.setQueryData(queryKey, next?.status === 'cancelled' ? null : next)
  }
  const start = useMutation({
    async mutationFn({ id, version }: { id: string; version: string }): Promise<UpdateNote | null> {
      try {
        await hold(id, await api.initiateUpdate(id, version))
        return null
      } catch (error) {
        const active = hasStatus(error, 409) ? await orNothing(api.getActiveUpdate(id)) : null
        await hold(id, active ?? null)
        return active ? null : 'initiate_failed'
      }
    },
  })
  const cancel = useMutation({
    async mutationFn({ id, updateId }: { id: string; updateId: string }): Promise<UpdateNote | null> {
      try {
        await hold(id, await api.cancelUpdate(id, updateId))
        return null
      } catch (error) {
        const fresh = await orNothing(api.getUpdateResult(id, updateId))
        if (fresh) await hold(id, fresh)
        if (!hasStatus(error, 409)) return 'cancel_failed'
        return fresh?.status === 'running' ? 'cancel_conflict' : null
      }
    },
  })

  return {
    latest: latest ?? undefined,
    update,
    /** What to say about the last attempt to start or cancel an update. */
    note: (start.submittedAt > cancel.submittedAt ? start : cancel).data ?? undefined,
    isSubmitting: start.isPending,
    isCancelling: cancel.isPending,
    handleUpdate: () => latest && runtimeId && start.mutate({ id: runtimeId, version: latest }),
    handleCancel: () => update && runtimeId && cancel.mutate({ id: runtimeId, updateId: update.id }),
  }
}
