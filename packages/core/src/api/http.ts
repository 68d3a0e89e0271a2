/** How one request is sent. Every endpoint method passes these on. */
export interface RequestOptions {
  /** "GET" when absent. */
  method?: string
  body?: string | FormData
  /** Override every header that the client adds. */
  headers?: Record<string, string>
  /** Placed after the client's own headers and before `headers`. */
  extraHeaders?: Record<string, string>
  signal?: AbortSignal
  /** A POST that writes nothing. Shown to the request observer, never sent. */
  readOnly?: boolean
  /** Sent in place of the session's own token, to try one before it is kept. */
  token?: string
}

export interface ParsedError {
  message: string
  body: unknown
}

/**
 * What an endpoint family stands on. One of these is made for each call of a method and holds the workspace that was current
 * then, so that a switch of workspace meanwhile cannot send the second half of a write elsewhere.
 */
export interface Http {
  /** The workspace this call belongs to, or nothing. */
  readonly workspaceSlug: string | null
  /** Sends and reads JSON. An answer without a body gives nothing. */
  fetch(path: string, options?: RequestOptions): Promise<unknown>
  /** Sends, and answers with the body unread. */
  fetchRaw(path: string, options?: RequestOptions): Promise<Response>
  getBaseUrl(): string
  getToken(): string | null
  authHeaders(): Record<string, string>
  parseErrorBody(response: Response, fallback: string): Promise<ParsedError>
  parseErrorMessage(response: Response, fallback: string): Promise<string>
  /** Ends the session, unless the refused credential is no longer the session's. */
  handleUnauthorized(credential: string | null): void
}

/** The per-call header that addresses an explicit workspace instead of the current one. */
export function workspaceHeader(slug?: string | null): Record<string, string> {
  return slug ? { 'X-Workspace-Slug': slug } : {}
}
