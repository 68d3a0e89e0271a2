import { ipcRenderer, type IpcRendererEvent } from 'electron'
import type { Asks, BlockingAsks, Pushes, QueuedPushes, Tell, Unsubscribe } from '../shared/channels.ts'

/** The functions through which a page talks to the main process. The main process validates all values. */

export const ask = <Channel extends keyof Asks>(channel: Channel, value?: unknown): Promise<Asks[Channel]> =>
  ipcRenderer.invoke(channel, value)

/**
 * Blocks the page until the main process responds. The caller must validate the result. Returns undefined on failure.
 */
export function askAtOnce(channel: keyof BlockingAsks, value?: unknown): unknown {
  try {
    return ipcRenderer.sendSync(channel, value)
  } catch {
    return undefined
  }
}

export const tell = (channel: Tell, value?: unknown): void => ipcRenderer.send(channel, value)

/** The callback gets only the value, because the event object would give the page access to `ipcRenderer`. */
export function subscribe<Channel extends keyof Pushes>(
  channel: Channel,
  callback: (value: Pushes[Channel]) => void,
): Unsubscribe {
  const listener = (_event: IpcRendererEvent, value: Pushes[Channel]) => callback(value)
  ipcRenderer.on(channel, listener)
  return () => void ipcRenderer.removeListener(channel, listener)
}

/**
 * Subscribes to messages that must not be lost. The main process queues them until this reports that the page listens.
 */
export function subscribeToMainRendererChannel<Channel extends keyof QueuedPushes>(
  channel: Channel,
  callback: (value: QueuedPushes[Channel]) => void,
): Unsubscribe {
  const unsubscribe = subscribe(channel, callback)
  tell('main-renderer:channel-state', { channel, ready: true })
  return () => {
    unsubscribe()
    tell('main-renderer:channel-state', { channel, ready: false })
  }
}
