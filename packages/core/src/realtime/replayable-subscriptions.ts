import type { EventHandler, FrameHandler, RealtimeMessage, WSClient } from './ws-client.ts'

/**
 * Subscribes through the client, and can replay an event to only these subscriptions. Components are excluded, because
 * some of them respond to an event with a write request.
 */
export function replayableSubscriptions(client: Pick<WSClient, 'on' | 'onAny'>) {
  const handlers = new Map<string, Set<EventHandler>>()
  const frameHandlers = new Set<FrameHandler>()

  return {
    on: (type: string, handler: EventHandler): (() => void) => {
      const own = handlers.get(type) ?? new Set()
      handlers.set(type, own.add(handler))
      const unsubscribe = client.on(type, handler)
      return () => {
        own.delete(handler)
        unsubscribe()
      }
    },
    onAny: (handler: FrameHandler): (() => void) => {
      frameHandlers.add(handler)
      const unsubscribe = client.onAny(handler)
      return () => {
        frameHandlers.delete(handler)
        unsubscribe()
      }
    },
    replay: (frame: RealtimeMessage): void => {
      for (const handler of handlers.get(frame.type) ?? []) handler(frame.payload, frame.actor_id, frame.actor_type)
      for (const handler of frameHandlers) handler(frame)
    },
  }
}
