/*
 * Has a bot approved by scanning a code and shows how far the approval is. An adapter object for
 * each region tells `useScanInstall` how to begin a session, how to read its status and which
 * errors end it. The hook owns the session and returns one state object, which the component turns
 * into a waiting text, the code, a success text or an error with a retry button.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { RefreshCw } from 'lucide-react'
import { toast } from 'sonner'
import { openExternal } from '../../platform/open-external.ts'
import { CodePlate, ScanText, useCloseAfterSuccess } from './scan-parts.tsx'
import { useScanInstall, type ScanPlatform } from './use-scan-install.ts'

type Region = 'lark' | 'feishu'

/**
 * The region only matters when a session begins, as its status is read by session id alone. The
 * hook waits at least `shortestPollMs` between polls: a server interval of 1 second becomes 2000
 * ms, while 5 seconds stay 5000 ms.
 */
const platformIn = (region: Region): ScanPlatform => ({
  channel: 'lark',
  shortestPollMs: 2000,
  // Sets the status that makes the hook start polling.
  begin: (ws, agentId) =>
    api.beginLarkInstall(ws, agentId, region).then((session) => ({ ...session, status: 'pending' })),
  read: (ws, sessionId) => api.getLarkInstallStatus(ws, sessionId),
  beginReason: () => 'internal_error',
  pollReason: (error) => {
    // Only 404, 401 and 403 end the session. Other errors, such as a 500 or a lost connection,
    // return undefined, and the hook polls again after the next pause.
    const status = error instanceof ApiError ? error.status : undefined
    if (status === 404) return 'session_lost'
    return status === 401 || status === 403 ? 'forbidden' : undefined
  },
})
/**
 * Created once, because the hook compares these objects by identity. A new object on each render
 * would begin a new session each time.
 */
const platforms = { lark: platformIn('lark'), feishu: platformIn('feishu') }

/**
 * Covers reasons from the server and those from `pollReason`. A reason without an entry, such as
 * 'internal_error', gets the generic text.
 */
const reasonTexts: Partial<Record<string, string>> = {
  expired: 'install_error_expired',
  access_denied: 'install_error_access_denied',
  lark_protocol_error: 'install_error_protocol',
  bot_info_failed: 'install_error_bot_info',
  installation_conflict: 'install_error_conflict',
  installer_bind_failed: 'install_error_installer_bind',
  session_lost: 'install_error_session_lost',
  forbidden: 'install_error_forbidden',
}

interface LarkChannelAuthorizationProps {
  workspaceId: string
  agentId: string
  region: Region
  onClose: () => void
}

/** Shows a QR code with which a Lark or Feishu administrator approves a bot for the agent. */
export function LarkChannelAuthorization({ workspaceId, agentId, region, onClose }: LarkChannelAuthorizationProps) {
  const { t } = useT('settings')
  const { state, retry } = useScanInstall(platforms[region], {
    ws: workspaceId,
    agentId,
    // The state doesn't change after such an error, so the code stays visible and can still be
    // scanned.
    onRetriedPoll: (error) =>
      toast.info(
        t(($) => $.lark.install_poll_retry),
        { description: messageOf(error) },
      ),
  })
  // `isBeginning` is checked first below. A retry sets it again, so the starting text replaces the
  // old error until the new session has a code.
  const { status, isBeginning, codeUrl, reason = '', message } = state
  useCloseAfterSuccess(status === 'success', onClose)
  return (
    <>
      <div className="flex min-h-56 flex-col justify-center gap-3">
        {isBeginning ? (
          <ScanText role="status">{t(($) => $.lark.install_starting)}</ScanText>
        ) : status === 'pending' && codeUrl ? (
          <>
            <CodePlate value={codeUrl} size={192} />
            <Button variant="link" className="mx-auto" onClick={() => openExternal(codeUrl)}>
              {region === 'lark'
                ? t(($) => $.lark.install_open_link_fallback_lark)
                : t(($) => $.lark.install_open_link_fallback_feishu)}
            </Button>
          </>
        ) : status === 'success' ? (
          <ScanText role="status">{t(($) => $.channels.waiting_message)}</ScanText>
        ) : (
          status === 'error' && (
            <div role="alert" className="text-center text-pretty">
              <p className="text-destructive">{t(($) => $.lark[reasonTexts[reason] ?? 'install_error_generic'])}</p>
              {message && <p className="mt-1 text-caption break-all text-muted-foreground">{message}</p>}
            </div>
          )
        )}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.lark.install_close)}
        </Button>
        {status === 'error' && (
          <Button disabled={isBeginning} onClick={retry}>
            <RefreshCw />
            {t(($) => $.lark.install_retry)}
          </Button>
        )}
      </DialogFooter>
    </>
  )
}
