import { wordlessFailure } from '../api/wordless-failure.ts'

const RETRY_MS = 5000

/**
 * The `refetchInterval` for pages without a realtime connection, which don't notice when an unreachable server is back.
 * With a connection, the reconnect refetches everything.
 */
export const retryUntilReachable = ({ state }: { state: { data: unknown; error: Error | null } }): number | false =>
  state.data === undefined && wordlessFailure(state.error) ? RETRY_MS : false
