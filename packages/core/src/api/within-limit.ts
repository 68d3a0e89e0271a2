const ANSWER_LIMIT_MS = 20_000

/** The server accepted the request but did not respond in time. */
export class SilentServerError extends Error {}

/** Rejects if the server takes too long. For requests that block the person from going on. */
export function withinLimit<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const { promise, reject } = Promise.withResolvers<never>()
  const timer = setTimeout(() => reject(new SilentServerError('The server did not answer in time')), ANSWER_LIMIT_MS)
  return Promise.race([answer, promise]).finally(() => clearTimeout(timer))
}
