import { api } from '@quorvel/core/api/client.ts'
import type { WeixinLogin } from '@quorvel/core/api/endpoints/channels.ts'
import { writeEntry } from '@quorvel/core/cache/entries.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { channelKeys, weixinKeys } from '@quorvel/core/channels/channel-keys.ts'
import { isWeixinLoginPending, pollsProvider, weixinConflict } from '@quorvel/core/channels/weixin-login.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'

const POLL_MS = 2000

/**
 * Cancels a login on the server. Errors are ignored, because the server also deletes unfinished logins after some time.
 */
const cancel = (ws: string, loginId: string) => void api.cancelWeixinLogin(ws, loginId).catch(() => {})

/** Connects a Weixin account by QR code. An unfinished login is cancelled on unmount. */
export function useWeixinLogin(ws: string, agentId: string) {
  const { t } = useT('settings')
  const client = useQueryClient()
  const isClosed = useRef(false)
  /** The id of the login that is cancelled on unmount. */
  const unfinished = useRef<string>(undefined)

  const begin = useMutation({
    async mutationFn() {
      const next = await api.beginWeixinLogin(ws, agentId)
      if (!next.id || next.status === 'error') throw new Error(t(($) => $.weixin.action_failed))
      if (isClosed.current) cancel(ws, next.id)
      else {
        unfinished.current = next.id
        writeEntry<WeixinLogin>(client, weixinKeys.login(ws, next.id), next)
      }
      return next.id
    },
  })
  const beginOnMount = useEffectEvent(() => begin.isIdle && begin.mutate())
  useEffect(() => void beginOnMount(), [])
  useOnClosed(() => {
    isClosed.current = true
    if (unfinished.current) cancel(ws, unfinished.current)
  })

  const loginId = begin.data ?? ''
  const key = weixinKeys.login(ws, loginId)
  const query = useQuery({
    queryKey: key,
    queryFn: ({ signal }) => api.pollWeixinLogin(ws, loginId, '', signal),
    enabled: ({ state }) => loginId !== '' && pollsProvider(state.data?.status ?? ''),
    refetchInterval: ({ state }) =>
      pollsProvider(state.data?.status ?? '') && !weixinConflict(state.error) ? POLL_MS : false,
    // Polling continues while the window is hidden, because the user is looking at their phone.
    refetchIntervalInBackground: true,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    staleTime: Infinity,
    retry: false,
  })
  const login = loginId ? query.data : undefined
  const status = login?.status ?? ''

  useOnClosed(() => client.removeQueries({ queryKey: key, exact: true }))

  // Polls once more when the login expires, even if polling is paused because the user must enter a number.
  const { refetch } = query
  const isPending = isWeixinLoginPending(status)
  const expiry = Date.parse(login?.expires_at ?? '')
  useEffect(() => {
    if (!isPending || Number.isNaN(expiry)) return undefined
    const timer = setTimeout(() => void refetch(), Math.max(0, expiry - Date.now()))
    return () => clearTimeout(timer)
  }, [isPending, expiry, refetch])

  const confirm = useEffectEvent(async () => {
    // React runs the effect again when a hidden page is shown, but the success message must appear only once.
    if (unfinished.current !== loginId) return
    unfinished.current = undefined
    await refreshAndWait(client, [channelKeys.installations(ws, 'weixin')])
    toast.success(t(($) => $.weixin.success))
  })
  useEffect(() => {
    if (status === 'confirmed') void confirm()
  }, [status])

  const sendCode = useMutation({
    mutationFn: async (code: string) =>
      writeEntry<WeixinLogin>(client, key, await api.pollWeixinLogin(ws, loginId, code.trim())),
  })
  return {
    login,
    status,
    isPending,
    isStarting: !begin.isSuccess && !begin.isError,
    isSending: sendCode.isPending,
    beginError: begin.error ?? undefined,
    pollError: query.error ?? undefined,
    codeError: sendCode.error ?? undefined,
    /** Resolves to false if the server has rejected the number. */
    submitCode: (code: string) =>
      sendCode.mutateAsync(code).then(
        () => true,
        () => false,
      ),
    poll: () => void refetch(),
    /** Keeps the login on unmount instead of cancelling it. */
    release: () => {
      unfinished.current = undefined
    },
  }
}
