import type { Asked, Pushed, Told } from '../src/messages.ts'

type Tell = (message: Omit<Told, 'document' | 'number'>) => void
type Ask = (kind: Asked['kind'], channel: string, values: unknown[]) => unknown
type Listener = (event: object, ...values: unknown[]) => void

export function createIpcRenderer(tell: Tell, ask: Ask) {
  const listeners = new Map<string, { listener: Listener; once: boolean }[]>()
  const answers = new Map<number, PromiseWithResolvers<unknown>>()
  let lastInvoke = 0

  const add = (channel: string, listener: Listener, once = false) => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), { listener, once }])
    return ipcRenderer
  }
  const remove = (channel: string, listener: Listener) => {
    const held = listeners.get(channel) ?? []
    const at = held.findLastIndex((entry) => entry.listener === listener)
    if (at >= 0) listeners.set(channel, held.toSpliced(at, 1))
    return ipcRenderer
  }
  const ipcRenderer = {
    on: (channel: string, listener: Listener) => add(channel, listener),
    addListener: (channel: string, listener: Listener) => add(channel, listener),
    once: (channel: string, listener: Listener) => add(channel, listener, true),
    off: remove,
    removeListener: remove,
    removeAllListeners(channel?: string) {
      if (channel === undefined) listeners.clear()
      else listeners.delete(channel)
      return ipcRenderer
    },
    listenerCount: (channel: string) => listeners.get(channel)?.length ?? 0,
    send: (channel: string, ...values: unknown[]) => tell({ kind: 'send', channel, values }),
    sendSync: (channel: string, ...values: unknown[]) => ask('send', channel, values),
    invoke(channel: string, ...values: unknown[]) {
      const id = ++lastInvoke
      const answer = Promise.withResolvers<unknown>()
      try {
        tell({ kind: 'invoke', id, channel, values })
        answers.set(id, answer)
      } catch (error) {
        answer.reject(error)
      }
      return answer.promise
    },
  }

  function receive(message: Extract<Pushed, { kind: 'message' | 'answer' }>): void {
    if (message.kind === 'answer') {
      const answer = answers.get(message.id)
      answers.delete(message.id)
      if (message.error === undefined) answer?.resolve(message.value)
      else answer?.reject(new Error(message.error))
      return
    }
    for (const { listener, once } of listeners.get(message.channel) ?? []) {
      if (once) remove(message.channel, listener)
      try {
        listener({ sender: ipcRenderer, ports: [] }, ...message.values)
      } catch (error) {
        // Report the error without skipping the remaining listeners.
        reportError(error)
      }
    }
  }
  return { ipcRenderer, receive }
}
