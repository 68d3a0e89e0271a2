import { api } from '@quorvel/core/api/client.ts'
import type { WeixinLogin } from '@quorvel/core/api/endpoints/channels.ts'
import { writeEntry } from '@quorvel/core/cache/entries.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { channelKeys, weixinKeys } from '@quorvel/core/channels/channel-keys.ts'
import { isWeixinLoginPending, pollsProvider, weixinConflict } from '@quorvel/core/channels/weixin-login.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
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
  const [loginId, setLoginId] = useState('')
  const [isStarting, setStarting] = useState(true)
  const [beginError, setBeginError] = useState<unknown>()
  const [isSending, setSending] = useState(false)
  const [codeError, setCodeError] = useState<unknown>()
  /** The id of the unfinished login, which is cancelled on unmount. */
  const open = useRef<string>(undefined)
  const isShown = useRef(false)
  const announced = useRef('')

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

  const begin = useEffectEvent(async () => {
    try {
      const next = await api.beginWeixinLogin(ws, agentId)
      if (!next.id || next.status === 'error') throw new Error(t(($) => $.weixin.action_failed))
      if (!isShown.current) {
        cancel(ws, next.id)
        return
      }
      writeEntry<WeixinLogin>(client, weixinKeys.login(ws, next.id), next)
      open.current = next.id
      setLoginId(next.id)
      setCodeError(undefined)
    } catch (error) {
      if (isShown.current) setBeginError(error)
    }
    if (isShown.current) setStarting(false)
  })
  useEffect(() => {
    isShown.current = true
    void begin()
    return () => {
      isShown.current = false
    }
  }, [])

  useEffect(
    () => () => {
      if (!loginId) return
      client.removeQueries({ queryKey: weixinKeys.login(ws, loginId), exact: true })
      if (open.current === loginId) cancel(ws, loginId)
    },
    [client, ws, loginId],
  )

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
    if (announced.current === loginId) return
    announced.current = loginId
    open.current = undefined
    await refreshAndWait(client, [channelKeys.installations(ws, 'weixin')])
    toast.success(t(($) => $.weixin.success))
  })
  useEffect(() => {
    if (status === 'confirmed') void confirm()
  }, [status])

  const submitCode = async (code: string) => {
    setSending(true)
    setCodeError(undefined)
    try {
      writeEntry<WeixinLogin>(client, key, await api.pollWeixinLogin(ws, loginId, code.trim()))
      return true
    } catch (error) {
      setCodeError(error)
      return false
    } finally {
      setSending(false)
    }
  }
  return {
    login,
    status,
    isPending,
    isStarting,
    isSending,
    beginError,
    pollError: query.error ?? undefined,
    codeError,
    submitCode,
    poll: () => void refetch(),
    /** Keeps the login on unmount instead of cancelling it. */
    release: () => {
      open.current = undefined
    },
  }
}
