import { createContext, use, useEffect, useEffectEvent } from 'react'
import type { EventHandler, WSStatus } from './ws-client.ts'

export interface WSContextValue {
  /** The URL for live editing. */
  collabUrl: string
  subscribe: (type: string, handler: EventHandler) => () => void
  onReconnect: (callback: () => void) => () => void
  subscribeStatus: (listener: () => void) => () => void
  /** "offline" while nobody is signed in, and for guests, who have no connection. */
  getStatus: () => WSStatus | 'offline'
}

const nothing = () => () => {}

export const withoutClient: Omit<WSContextValue, 'collabUrl'> = {
  subscribe: nothing,
  onReconnect: nothing,
  subscribeStatus: nothing,
  getStatus: () => 'offline',
}

export const WSContext = createContext<WSContextValue>({ collabUrl: '', ...withoutClient })

export const useWS = (): WSContextValue => use(WSContext)

/** Calls the handler for each event of a type while the component is mounted. */
export function useWSEvent(
  type: string,
  handler: (payload: never, actorId?: string, actorType?: string) => void,
): void {
  const { subscribe } = useWS()
  const onEvent = useEffectEvent(handler)
  useEffect(() => subscribe(type, (payload, ...actor) => onEvent(payload as never, ...actor)), [subscribe, type])
}

/** Calls the callback after each reconnect while the component is mounted. */
export function useWSReconnect(callback: () => void): void {
  const { onReconnect } = useWS()
  const onConnection = useEffectEvent(callback)
  useEffect(() => onReconnect(() => onConnection()), [onReconnect])
}
