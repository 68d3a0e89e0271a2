import type { QueryClient } from '@tanstack/react-query'

const disconnected = new WeakSet<QueryClient>()

/** Whether events should keep a cache up to date, but there is currently no connection that delivers them. */
export const lacksConnection = (client: QueryClient): boolean => disconnected.has(client)

export function setLacksConnection(client: QueryClient, isDisconnected: boolean): void {
  if (isDisconnected) disconnected.add(client)
  else disconnected.delete(client)
}
