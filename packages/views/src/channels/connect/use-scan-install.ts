import type { InstallSession, InstallStatus } from '@quorvel/core/api/endpoints/channels.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { channelKeys } from '@quorvel/core/channels/channel-keys.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { toast } from 'sonner'

/** The platform-specific parts of an install session. */
export interface ScanPlatform {
  channel: 'lark' | 'wecom'
  shortestPollMs: number
  /** Starts a session. `attempt` is a new id for each attempt. */
  begin: (ws: string, agentId: string, attempt: string) => Promise<InstallSession>
  read: (ws: string, sessionId: string) => Promise<InstallStatus>
  /** Returns the reason to show if `begin` has failed. */
  beginReason: (error: unknown) => string
  /** Returns the reason to show if polling can't continue after an error. Returns undefined if polling continues. */
  pollReason: (error: unknown) => string | undefined
}

export interface ScanState {
  /**
   * "creating" until the QR code has loaded, and "pending" until it was scanned and confirmed. The other values depend
   * on the platform.
   */
  status: string
  isBeginning: boolean
  codeUrl?: string | undefined
  expiresInSeconds?: number | undefined
  reason?: string
  message?: string | undefined
}

const atFirst: ScanState = { status: 'creating', isBeginning: true }
const isOpen = (status: string) => status === 'creating' || status === 'pending'

interface ScanInstall {
  ws: string
  agentId: string
  /** Called when a poll has failed and will be repeated. */
  onRetriedPoll?: (error: unknown) => void
}

/** Starts an install session on the server and polls its status until it ends or the component unmounts. */
export function useScanInstall(platform: ScanPlatform, { ws, agentId, onRetriedPoll }: ScanInstall) {
  const { t } = useT('settings')
  const client = useQueryClient()
  const [attempt, setAttempt] = useState(generateUUID)
  const [state, setState] = useState(atFirst)
  /** Begins only once, also when the page is hidden behind another tab while somebody scans the code. */
  const begin = useMemo(() => {
    let session: Promise<InstallSession> | undefined
    return () => (session ??= platform.begin(ws, agentId, attempt))
  }, [platform, ws, agentId, attempt])

  const finish = useEffectEvent(async () => {
    await refreshAndWait(client, [channelKeys.installations(ws, platform.channel)])
    toast.success(t(($) => $.channels.connect_success))
  })
  const noteRetry = useEffectEvent((error: unknown) => onRetriedPoll?.(error))

  useEffect(() => {
    let isLeft = false
    let timer: ReturnType<typeof setTimeout> | undefined
    const change = (next: Partial<ScanState>) => setState((held) => ({ ...held, ...next }))
    const fail = (reason: string, message?: string) => change({ status: 'error', isBeginning: false, reason, message })
    const pause = (seconds: number | undefined) =>
      new Promise<void>((resolve) => {
        timer = setTimeout(resolve, Math.max(platform.shortestPollMs, (seconds ?? 0) * 1000))
      })

    async function install() {
      let session: InstallSession
      try {
        session = await begin()
      } catch (error) {
        if (!isLeft) fail(platform.beginReason(error), messageOf(error))
        return
      }
      if (isLeft) return
      // A response that can't be parsed has an empty session id.
      if (!session.session_id) {
        fail('internal_error')
        return
      }
      let status = session.status || 'pending'
      let seconds = session.poll_interval_seconds
      change({
        status,
        isBeginning: false,
        codeUrl: session.qr_code_url,
        expiresInSeconds: session.expires_in_seconds,
      })
      while (isOpen(status)) {
        await pause(seconds)
        let answer: InstallStatus
        try {
          answer = await platform.read(ws, session.session_id)
        } catch (error) {
          if (isLeft) return
          const reason = platform.pollReason(error)
          if (reason) {
            fail(reason, messageOf(error))
            return
          }
          noteRetry(error)
          continue
        }
        if (isLeft) return
        status = answer.status
        seconds = answer.poll_interval_seconds ?? seconds
        if (status === 'error') fail(answer.error_reason ?? 'internal_error', answer.error_message)
        else
          change({
            status,
            ...(answer.qr_code_url && { codeUrl: answer.qr_code_url }),
            ...(answer.expires_in_seconds !== undefined && { expiresInSeconds: answer.expires_in_seconds }),
          })
        if (status === 'success') await finish()
      }
    }
    void install()
    return () => {
      isLeft = true
      clearTimeout(timer)
    }
  }, [platform, ws, begin])

  const retry = () => {
    setState(atFirst)
    setAttempt(generateUUID())
  }
  return { state, retry }
}
