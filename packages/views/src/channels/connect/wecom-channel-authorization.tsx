/*
 * Draws the WeCom step of the connection dialog from the state that the shared scan hook returns.
 * The platform object gives the hook its two requests, one to start a session and one to read its
 * status, and two functions that turn failed requests into reason strings. The component then
 * shows an error, a starting text or the QR code with its remaining seconds. Reasons pass through
 * the list of known ones before they become part of a translation key.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { CodePlate, ScanText, useCloseAfterSuccess } from './scan-parts.tsx'
import { useScanInstall, type ScanPlatform } from './use-scan-install.ts'

/** The reasons for an error that have their own translation. */
const SCAN_ERROR_KEYS = [
  'expired',
  'generate_failed',
  'integration_unconfigured',
  'installation_conflict',
  'bind_failed',
  'wecom_protocol_error',
  'internal_error',
  'session_lost',
  'already_connected',
  'rate_limited',
]
/**
 * An absent or unlisted reason fails this check, and the component then shows the text for
 * internal_error. A new reason therefore needs an entry in the list as well as a translation named
 * scan_error_ plus the reason.
 */
const isKnownScanError = (reason: string | undefined): reason is string =>
  reason !== undefined && SCAN_ERROR_KEYS.includes(reason)

/**
 * Each value must also be in SCAN_ERROR_KEYS, or the user would see the text for internal_error
 * instead.
 */
const BEGIN_ERROR_REASONS = new Map([
  ['wecom_agent_already_connected', 'already_connected'],
  ['wecom_scan_install_rate_limited', 'rate_limited'],
  ['wecom_scan_install_unavailable', 'integration_unconfigured'],
])
/**
 * An error without an HTTP response status gives 0, which matches none of the statuses compared
 * below.
 */
const statusOf = (error: unknown) => (error instanceof ApiError ? error.status : 0)

const platform: ScanPlatform = {
  channel: 'wecom',
  shortestPollMs: 1000,
  // `attempt` is sent as idempotency key, so that a repeated request doesn't create a second bot.
  begin: (ws, agentId, attempt) => api.beginWecomInstall(ws, agentId, attempt),
  async read(ws, sessionId) {
    const status = await api.getWecomInstallStatus(ws, sessionId)
    // Without an interval in the response, the shortest one applies, not that of the response before.
    return { ...status, poll_interval_seconds: status.poll_interval_seconds ?? 0 }
  },
  // The error code is looked up before the status, so wecom_scan_install_rate_limited gives
  // rate_limited even with status 503. A 503 without a known code gives integration_unconfigured,
  // and the rest gives internal_error.
  beginReason: (error) =>
    BEGIN_ERROR_REASONS.get(errorCode(error) ?? '') ??
    (statusOf(error) === 503 ? 'integration_unconfigured' : 'internal_error'),
  // Names a reason for these three statuses only. A 500 gives undefined.
  pollReason: (error) => ([401, 403, 404].includes(statusOf(error)) ? 'session_lost' : undefined),
}

interface WecomChannelAuthorizationProps {
  workspaceId: string
  agentId: string
  onClose: () => void
}

/** Shows a QR code. After it was scanned, WeCom creates a bot and connects it to the agent. */
export function WecomChannelAuthorization({ workspaceId, agentId, onClose }: WecomChannelAuthorizationProps) {
  const { t } = useT('settings')
  const { state, retry } = useScanInstall(platform, { ws: workspaceId, agentId })
  // The default of 0 hides the line with the remaining seconds when the state has no expiry.
  const { status, isBeginning, codeUrl, expiresInSeconds = 0, reason } = state
  useCloseAfterSuccess(status === 'success', onClose)
  return (
    <>
      <div className="flex min-h-56 flex-col justify-center gap-3">
        {status === 'error' ? (
          <p role="alert" className="text-center text-pretty text-destructive">
            {t(($) => $.wecom[`scan_error_${isKnownScanError(reason) ? reason : 'internal_error'}`])}
          </p>
        ) : (isBeginning || status === 'creating') && !codeUrl ? (
          <ScanText role="status">{t(($) => $.wecom.scan_starting)}</ScanText>
        ) : (
          status === 'pending' &&
          codeUrl && (
            <>
              <CodePlate value={codeUrl} size={192} />
              <ScanText>{t(($) => $.wecom.scan_hint)}</ScanText>
              {expiresInSeconds > 0 && (
                <ScanText>{t(($) => $.wecom.scan_expires_in, { seconds: expiresInSeconds })}</ScanText>
              )}
            </>
          )
        )}
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t(($) => $.wecom.scan_close)}
        </Button>
        {status === 'error' && (
          <Button disabled={isBeginning} onClick={retry}>
            {t(($) => $.wecom.scan_again)}
          </Button>
        )}
      </DialogFooter>
    </>
  )
}
