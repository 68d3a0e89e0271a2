const ANSWER_LIMIT_MS = 20_000

/** The server took the request and then said nothing. */
export class SilentServerError extends Error {}

/** For what a person waits for without any way on: a server that never answers must not hold them for ever. */
export function withinLimit<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const { promise, reject } = Promise.withResolvers<never>()
  const timer = setTimeout(() => reject(new SilentServerError('The server did not answer in time')), ANSWER_LIMIT_MS)
  return Promise.race([answer, promise]).finally(() => clearTimeout(timer))
}
