/** Guards sessions that ride on cookies. Pages that hold a token have none of these cookies and send no such header. */
export const CSRF_HEADER = 'X-CSRF-Token'
export const SESSION_CSRF_COOKIE = 'quorvel_session_csrf'
const CSRF_COOKIE = 'quorvel_csrf'

/** The text of the one 403 that is worth sending the request again for. */
export const CSRF_REJECTED_ERROR = 'invalid csrf token'

function readCookie(name: string): string | undefined {
  // Code that runs outside a page has no document.
  const { document } = globalThis as { document?: { cookie: string } }
  const entry = document?.cookie.split('; ').find((cookie) => cookie.startsWith(`${name}=`))
  return entry?.slice(name.length + 1) || undefined
}

export const readSessionCsrfCookie = () => readCookie(SESSION_CSRF_COOKIE)

/** The session's own value; once the server has refused that one, the value that every session of the browser shares. */
export function readCsrfValue(rejectedSessionValue: string | undefined): string | undefined {
  const ofSession = readSessionCsrfCookie()
  return ofSession && ofSession !== rejectedSessionValue ? ofSession : readCookie(CSRF_COOKIE)
}
