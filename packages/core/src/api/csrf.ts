/** CSRF protection for cookie sessions. Pages with a token have neither cookie and don't send the header. */
export const CSRF_HEADER = 'X-CSRF-Token'
export const SESSION_CSRF_COOKIE = 'quorvel_session_csrf'
const CSRF_COOKIE = 'quorvel_csrf'

/** The error text of the only 403 after which the request is sent again. */
export const CSRF_REJECTED_ERROR = 'invalid csrf token'

function readCookie(name: string): string | undefined {
  // Code that runs outside a page has no document.
  const { document } = globalThis as { document?: { cookie: string } }
  const entry = document?.cookie.split('; ').find((cookie) => cookie.startsWith(`${name}=`))
  return entry?.slice(name.length + 1) || undefined
}

export const readSessionCsrfCookie = () => readCookie(SESSION_CSRF_COOKIE)

/**
 * The CSRF value of this session. Once the server has rejected it, the value that all sessions of the browser share.
 */
export function readCsrfValue(rejectedSessionValue: string | undefined): string | undefined {
  const ofSession = readSessionCsrfCookie()
  return ofSession && ofSession !== rejectedSessionValue ? ofSession : readCookie(CSRF_COOKIE)
}
