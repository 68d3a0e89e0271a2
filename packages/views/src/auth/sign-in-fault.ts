import { ApiError } from '@quorvel/core/api/api-error.ts'
import { SilentServerError } from '@quorvel/core/api/within-limit.ts'

/** Why a sign-in did not work, as far as it tells the person what to do. */
export type SignInFault = 'unreachable' | 'silent' | 'server_problem' | 'no_server' | 'too_many' | 'refused'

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
