import { wordlessFailure } from '../api/wordless-failure.ts'

const RETRY_MS = 5000

/**
 * A `refetchInterval` that repeats a query while the server is unreachable. Pages without a realtime connection need
 * it, because they aren't told when the server is back. With a connection, the reconnect refetches everything.
 */
export const retryUntilReachable = ({ state }: { state: { data: unknown; error: Error | null } }): number | false =>
  state.data === undefined && wordlessFailure(state.error) ? RETRY_MS : false
