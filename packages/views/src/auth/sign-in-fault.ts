import { ApiError } from '@quorvel/core/api/api-error.ts'

/** Why a sign-in did not work, as far as it tells the person what to do. */
export type SignInFault = 'unreachable' | 'silent' | 'server_problem' | 'no_server' | 'too_many' | 'refused'

const ANSWER_LIMIT_MS = 20_000

class SilentServerError extends Error {}

/** A server that takes the connection and then says nothing must not keep the page busy for ever. */
export function withinLimit<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const { promise, reject } = Promise.withResolvers<never>()
  const timer = setTimeout(() => reject(new SilentServerError()), ANSWER_LIMIT_MS)
  return Promise.race([answer, promise]).finally(() => clearTimeout(timer))
}

export function signInFault(error: unknown): SignInFault {
  if (error instanceof SilentServerError) return 'silent'
  // How the browser reports a request that got no answer.
  if (error instanceof TypeError) return 'unreachable'
  // Some other program answered: with something unreadable, or without knowing the path.
  if (!(error instanceof ApiError)) return 'no_server'
  const { status, body } = error
  if (status === 429) return 'too_many'
  if (status >= 500) return 'server_problem'
  const isOwnAnswer = typeof body === 'object' && body !== null
  return isOwnAnswer || (status !== 404 && status !== 405) ? 'refused' : 'no_server'
}
