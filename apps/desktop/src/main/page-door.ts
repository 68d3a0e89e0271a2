import { BrowserWindow, ipcMain, type IpcMainEvent, type IpcMainInvokeEvent, type WebContents } from 'electron'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { Asks, BlockingAsks, Pushes, Tell } from '../shared/channels.ts'
import { isTrustedRendererURL, pageAddress } from './page-address.ts'

/**
 * The one door between pages and services. A service says what it answers; the door finds the window that asked. Values come
 * from a page and are `unknown` until the service has parsed them.
 */
export interface Sender {
  window: BrowserWindow
  page: WebContents
}

/** Only the application's own page may speak. Frames inside it may not, nor may another page, however it got into the window. */
function senderOf({ sender: page, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): Sender | undefined {
  if (senderFrame !== page.mainFrame || !isTrustedRendererURL(senderFrame.url, pageAddress())) return undefined
  const window = BrowserWindow.fromWebContents(page)
  return window ? { window, page } : undefined
}

/** Answers an ask. */
export function answer<Channel extends keyof Asks>(
  channel: Channel,
  work: (value: unknown, sender: Sender) => Promise<Asks[Channel]> | Asks[Channel],
): void {
  ipcMain.handle(channel, (event, value: unknown) => {
    const sender = senderOf(event)
    if (!sender) throw new Error(`${channel}: the asking page has no window`)
    return work(value, sender)
  })
}

/** Answers an ask for which the page waits. */
export function answerAtOnce<Channel extends keyof BlockingAsks>(
  channel: Channel,
  work: (value: unknown, sender: Sender) => BlockingAsks[Channel],
): void {
  ipcMain.on(channel, (event, value: unknown) => {
    const sender = senderOf(event)
    try {
      event.returnValue = sender ? work(value, sender) : null
    } catch (error) {
      console.error(`[bridge] ${channel} failed:`, error)
      event.returnValue = null
    }
  })
}

/** Hears what a page tells. */
export function hear(channel: Tell, work: (value: unknown, sender: Sender) => void): void {
  ipcMain.on(channel, (event, value: unknown) => {
    const sender = senderOf(event)
    if (sender) work(value, sender)
  })
}

/** Tells one page, if it is still there. Messages that must not be lost go through the message queue instead. */
export function push<Channel extends keyof Pushes>(
  window: Electron.BrowserWindow,
  channel: Channel,
  value: Pushes[Channel],
): void {
  if (window.isDestroyed() || window.webContents.isDestroyed()) return
  try {
    window.webContents.send(channel, value)
  } catch (error) {
    // It can go between the question and the sending.
    if (!messageOf(error).includes('Object has been destroyed')) throw error
  }
}
