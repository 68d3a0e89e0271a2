import type { QueryClient } from '@tanstack/react-query'

const disconnected = new WeakSet<QueryClient>()

/**
 * Whether events should keep a cache up to date, but no connection delivers them, although the server can be reached.
 * Some proxies let requests through, but no WebSockets.
 */
export const lacksConnection = (client: QueryClient): boolean => disconnected.has(client)

export function setLacksConnection(client: QueryClient, isDisconnected: boolean): void {
  if (isDisconnected) disconnected.add(client)
  else disconnected.delete(client)
}
