import { ApiError } from './api-error.ts'
import { SilentServerError } from './within-limit.ts'

/** The server answered, with something that is not JSON. */
export class UnreadableAnswerError extends Error {}

/** What stands for the text of a failed answer that brought none. */
export const statusText = (status: number, text: string): string => `API error: ${status} ${text}`

/** Network failures reach their callers as the browser threw them, so nothing but this tells them from a defect. */
const withoutAnswer = new WeakSet<object>()

export function noteWithoutAnswer(error: unknown): void {
  if (typeof error === 'object' && error !== null) withoutAnswer.add(error)
}

/** Why a request failed, where neither the server nor this client has words for a person. */
export function wordlessFailure(error: unknown): 'unreachable' | 'server_problem' | undefined {
  if (typeof error === 'object' && error !== null && withoutAnswer.has(error)) return 'unreachable'
  const isMute = error instanceof ApiError && error.message === statusText(error.status, error.statusText)
  return isMute || error instanceof UnreadableAnswerError || error instanceof SilentServerError
    ? 'server_problem'
    : undefined
}
