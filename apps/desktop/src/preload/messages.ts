import { ipcRenderer, type IpcRendererEvent } from 'electron'
import type { Asks, BlockingAsks, Pushes, QueuedPushes, Tell, Unsubscribe } from '../shared/channels.ts'

/** The five ways in which a page and the main process talk. Values go unchecked to the main process, which checks them. */

export const ask = <Channel extends keyof Asks>(channel: Channel, value?: unknown): Promise<Asks[Channel]> =>
  ipcRenderer.invoke(channel, value)

/** Stops the page until the answer is there. It may be anything, so the caller looks at it; a failure gives undefined. */
export function askAtOnce(channel: keyof BlockingAsks, value?: unknown): unknown {
  try {
    return ipcRenderer.sendSync(channel, value)
  } catch {
    return undefined
  }
}

export const tell = (channel: Tell, value?: unknown): void => ipcRenderer.send(channel, value)

/** The callback gets the message alone: the event would hand the page a way to the main process. */
export function subscribe<Channel extends keyof Pushes>(
  channel: Channel,
  callback: (value: Pushes[Channel]) => void,
): Unsubscribe {
  const listener = (_event: IpcRendererEvent, value: Pushes[Channel]) => callback(value)
  ipcRenderer.on(channel, listener)
  return () => void ipcRenderer.removeListener(channel, listener)
}

/** Also says that this page listens now; until then the main process keeps messages of this kind. */
export function subscribeToMainRendererChannel<Channel extends keyof QueuedPushes>(
  channel: Channel,
  callback: (value: QueuedPushes[Channel]) => void,
): Unsubscribe {
  const unsubscribe = subscribe(channel, callback)
  tell('app:renderer-ready', { channel, ready: true })
  return () => {
    unsubscribe()
    tell('app:renderer-ready', { channel, ready: false })
  }
}
