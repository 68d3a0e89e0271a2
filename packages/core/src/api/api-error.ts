/** An answer of the server that is not 2xx. A request without any answer fails with the network's own error instead. */
export class ApiError extends Error {
  override readonly name = 'ApiError'
  readonly status: number
  readonly statusText: string
  /** The parsed body of the answer. Anything at all: test that it is a record before reading a `code` from it. */
  readonly body: unknown
  /** How long the server asks to wait before the next try. */
  readonly retryAfterMs: number | undefined

  constructor(message: string, status: number, statusText: string, body?: unknown, retryAfterMs?: number) {
    super(message)
    this.status = status
    this.statusText = statusText
    this.body = body
    this.retryAfterMs = retryAfterMs
  }
}
