/*
 * Sorts an error of unknown shape into a few reasons, looking at its code and status first and at
 * words in its text last.
 */
import type { UpdateFailureReason } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'

const missingRelease = new Set(['ERR_UPDATER_CHANNEL_FILE_NOT_FOUND', 'ERR_UPDATER_LATEST_VERSION_NOT_FOUND'])
/**
 * Not found, or a server that is temporarily failing.
 */
const unavailableStatus = new Set([404, 502, 503, 504])
/**
 * `\b` matches whole words only, so "ENOTFOUNDATION" is no network error.
 */
const networkWords =
  /\b(ENOTFOUND|EAI_AGAIN|ETIMEDOUT|ECONNRESET|ECONNREFUSED|ENETUNREACH|EHOSTUNREACH|ERR_INTERNET_DISCONNECTED|ERR_NAME_NOT_RESOLVED|ERR_CONNECTION_RESET|ERR_CONNECTION_TIMED_OUT|ERR_NETWORK_CHANGED)\b/

/** Maps an error to the reason that is shown to the user. */
export function classifyUpdaterError(error: unknown): UpdateFailureReason {
  const { code, message, statusCode } = recordOf(error) as Partial<Record<string, unknown>>
  const [codeText, messageText] = [code, message].map((text) => (typeof text === 'string' ? text : ''))
  // `Number` also accepts a status given as text, such as '504'.
  if (missingRelease.has(codeText ?? '') || unavailableStatus.has(Number(statusCode))) return 'unavailable'
  return networkWords.test(`${codeText} ${messageText}`) ? 'network' : 'unknown'
}
