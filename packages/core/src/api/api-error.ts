/**
 * A server response that is not 2xx. If there is no response at all, the request fails with the browser's network error
 * instead.
 */
export class ApiError extends Error {
  override readonly name = 'ApiError'
  readonly status: number
  readonly statusText: string
  /** The parsed response body, which can have any type. Check that it is a record before you read its `code`. */
  readonly body: unknown
  /** How long the server asks to wait before a retry. */
  readonly retryAfterMs: number | undefined

  constructor(message: string, status: number, statusText: string, body?: unknown, retryAfterMs?: number) {
    super(message)
    this.status = status
    this.statusText = statusText
    this.body = body
    this.retryAfterMs = retryAfterMs
  }
}

/** Whether the error is a response of the server with this HTTP status. */
export const hasStatus = (error: unknown, status: number): error is ApiError =>
  error instanceof ApiError && error.status === status
