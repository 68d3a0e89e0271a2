import { BrowserWindow, ipcMain, type IpcMainEvent, type IpcMainInvokeEvent, type WebContents } from 'electron'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { Asks, BlockingAsks, Pushes, Tell } from '../shared/channels.ts'
import { isTrustedRendererURL, pageAddress } from './page-address.ts'

/**
 * All messages between pages and main-process services go through this file. It identifies the window that sent a
 * message. Values come from a page and stay `unknown` until the service has parsed them.
 */
export interface Sender {
  window: BrowserWindow
  page: WebContents
}

/**
 * Accepts messages only from the application's own page: not from frames inside it or from any other page in the
 * window.
 */
function senderOf({ sender: page, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): Sender | undefined {
  if (senderFrame !== page.mainFrame || !isTrustedRendererURL(senderFrame.url, pageAddress())) return undefined
  const window = BrowserWindow.fromWebContents(page)
  return window ? { window, page } : undefined
}

/** Handles an asynchronous request from pages. */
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

/** Handles a request for which the page blocks. Other pages and the main process don't wait for a promise. */
export function answerAtOnce<Channel extends keyof BlockingAsks>(
  channel: Channel,
  work: (value: unknown, sender: Sender) => Promise<BlockingAsks[Channel]> | BlockingAsks[Channel],
): void {
  ipcMain.on(channel, async (event, value: unknown) => {
    const sender = senderOf(event)
    try {
      event.returnValue = sender ? await work(value, sender) : null
    } catch (error) {
      console.error(`[bridge] ${channel} failed:`, error)
      event.returnValue = null
    }
  })
}

/** Handles a message that gets no response. */
export function hear(channel: Tell, work: (value: unknown, sender: Sender) => void): void {
  ipcMain.on(channel, (event, value: unknown) => {
    const sender = senderOf(event)
    if (sender) work(value, sender)
  })
}

/** Sends a message to every open window. */
export function broadcast<Channel extends keyof Pushes>(channel: Channel, value: Pushes[Channel]): void {
  for (const window of BrowserWindow.getAllWindows()) sendToLiveRenderer(window, channel, value)
}

/**
 * Sends a message to one window unless it has closed. Messages that must not be lost go through the message queue
 * instead.
 */
export function sendToLiveRenderer<Channel extends keyof Pushes>(
  window: Electron.BrowserWindow,
  channel: Channel,
  value: Pushes[Channel],
): void {
  if (window.isDestroyed() || window.webContents.isDestroyed()) return
  try {
    window.webContents.send(channel, value)
  } catch (error) {
    // The window can close between the check and `send`.
    if (!messageOf(error).includes('Object has been destroyed')) throw error
  }
}
