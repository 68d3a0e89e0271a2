/*
 * Bundles three queries and two mutations for the Codex threads of one runtime into a single state
 * object. The queries fetch the thread list page by page, the bindings, and one thread in detail.
 * The mutations then refresh just the cache entries they affect, using keys that share one prefix.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { CodexSessionOperation, CodexThread } from '@quorvel/core/api/endpoints/codex-sessions.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useInfiniteQuery, useMutation, useQuery, useQueryClient } from '@tanstack/react-query'

/**
 * A thread without a status counts as not active.
 */
export const isActive = ({ status }: CodexThread) => status?.type === 'active'

/** Loads the Codex threads of a machine and provides the mutations for them. Sends no request until `isOpen` is true. */
export function useCodexSessions(wsId: string, runtimeId: string, isOpen: boolean, threadId: string) {
  const client = useQueryClient()
  const prefix = ['codex-sessions', wsId, runtimeId]
  // `control` rebuilds the detail key for the thread it acted on, so both places must keep the
  // same shape.
  const keys = { list: [...prefix, 'list'], bindings: [...prefix, 'bindings'], detail: [...prefix, 'detail', threadId] }
  const pages = useInfiniteQuery({
    queryKey: keys.list,
    queryFn: ({ pageParam, signal }) => api.listCodexSessions(runtimeId, pageParam, signal),
    initialPageParam: undefined as string | undefined,
    // Turns an empty cursor into undefined, which tells the query that there is no further page.
    getNextPageParam: ({ nextCursor }) => nextCursor || undefined,
    enabled: isOpen,
    refetchInterval: 15_000,
    staleTime: 0,
    retry: false,
  })
  const bindings = useQuery({
    queryKey: keys.bindings,
    queryFn: ({ signal }) => api.listCodexSessionBindings(runtimeId, signal),
    enabled: isOpen,
  })
  const detail = useQuery({
    queryKey: keys.detail,
    queryFn: ({ signal }) => api.getCodexSession(runtimeId, threadId, signal),
    enabled: threadId !== '',
    // Polls every 3 seconds while the loaded thread has a turn id, otherwise every 15.
    refetchInterval: ({ state }) => (state.data?.activeTurnId ? 3000 : 15_000),
    staleTime: 0,
    retry: false,
  })
  const bind = useMutation({
    mutationFn: (bound: boolean) => api.setCodexSessionBinding(runtimeId, threadId, bound),
    onSuccess: () => refresh(client, keys.bindings, { exact: true }),
  })
  const control = useMutation({
    mutationFn: async ({ operation, mustBind }: { operation: CodexSessionOperation; mustBind: boolean }) => {
      // The binding must succeed first. If it fails, the mutation rejects and the operation is
      // never sent.
      if (mustBind) {
        await api.setCodexSessionBinding(runtimeId, operation.thread_id, true)
        // Refreshed right here, because the binding persists even if the operation below fails.
        refresh(client, keys.bindings, { exact: true })
      }
      await api.controlCodexSession(runtimeId, operation)
    },
    // Runs after failures too. It takes the thread from the operation, which need not be the open
    // one.
    onSettled: (_answer, _error, { operation }) => {
      refresh(client, [...prefix, 'detail', operation.thread_id], { exact: true })
      refresh(client, keys.list, { exact: true })
    },
  })
  const turnId = detail.data?.activeTurnId
  return {
    pages,
    bindings,
    detail,
    bind,
    control,
    /** The running turn of the open thread. */
    turnId,
    /** Whether the open thread has a running turn, possibly one without an id. */
    isRunning: turnId !== undefined || (detail.data !== undefined && isActive(detail.data.thread)),
    isBusy: bind.isPending || control.isPending,
  }
}

export type CodexSessionsState = ReturnType<typeof useCodexSessions>
