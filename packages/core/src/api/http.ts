/** Options of one request. Every endpoint method passes them on. */
export interface RequestOptions {
  /** The HTTP method, by default "GET". */
  method?: string
  body?: string | FormData
  /** These override the headers that the client adds. */
  headers?: Record<string, string>
  /** Added after the client's own headers and before `headers`. */
  extraHeaders?: Record<string, string>
  signal?: AbortSignal
  /** Set this for a POST request that only reads data. It is passed to the request observer, but not to the server. */
  readOnly?: boolean
  /** Whether a change is sent again if no response arrives. By default, POST requests aren't. */
  isRepeatable?: boolean
  /** Whether the request is sent before other reads. Set it if the open page is empty without the response. */
  isUrgent?: boolean
  /** Called when the response begins. Its body can still take long. */
  onResponse?: () => void
  /** Used instead of the session's token, to test a token before it is stored. */
  token?: string
}

export interface ParsedError {
  message: string
  body: unknown
}

/**
 * What endpoint methods use to send requests. Each method call gets its own instance with the workspace that was
 * current at the start, so that a switch of workspace can't send the second half of a write elsewhere.
 */
export interface Http {
  /** The workspace of this call, or null. */
  readonly workspaceSlug: string | null
  /** Sends and parses JSON. Returns undefined for a response without a body. */
  fetch(path: string, options?: RequestOptions): Promise<unknown>
  /** Returns the response with its body unread. */
  fetchRaw(path: string, options?: RequestOptions): Promise<Response>
  getBaseUrl(): string
  getToken(): string | null
  authHeaders(): Record<string, string>
  parseErrorBody(response: Response, fallback: string): Promise<ParsedError>
  parseErrorMessage(response: Response, fallback: string): Promise<string>
  /** Ends the session, unless the rejected credential has been replaced since. */
  handleUnauthorized(credential: string | null): void
}

/** The header that addresses a workspace other than the current one. */
export function workspaceHeader(slug?: string | null): Record<string, string> {
  return slug ? { 'X-Workspace-Slug': slug } : {}
}
