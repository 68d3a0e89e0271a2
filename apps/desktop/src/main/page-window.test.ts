/*
 * Drives a hidden window through the events that may reveal it and checks that it is arranged and
 * shown once. An event emitter stands in for the window, and its methods write their names to one
 * list, so the list proves both the order and the number of calls.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { expect, it, onTestFinished, vi } from 'vitest'
import { focusWindow, showWhenReady } from './page-window.ts'

it.each([
  { when: 'its page is drawn', happen: (window: BrowserWindow) => window.emit('ready-to-show') },
  {
    when: 'its page could not be loaded',
    happen: ({ webContents }: BrowserWindow) => webContents.emit('did-fail-load'),
  },
  {
    when: 'its page has loaded and never reports a paint',
    happen: ({ webContents }: BrowserWindow) => {
      webContents.emit('did-finish-load')
      // The load only starts a 500 ms timer, so the fake clock has to run it out before the window
      // appears.
      vi.runAllTimers()
    },
  },
  { when: 'its page crashed', happen: ({ webContents }: BrowserWindow) => webContents.emit('render-process-gone') },
])('a window stays hidden until $when', ({ happen }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const done: string[] = []
  const window = Object.assign(new EventEmitter(), {
    webContents: new EventEmitter(),
    isDestroyed: () => false,
    isMinimized: () => false,
    show: () => done.push('show'),
    focus: () => done.push('focus'),
  }) as unknown as BrowserWindow

  showWhenReady(window, () => done.push('arrange'))
  focusWindow(window)
  expect(done).toEqual([])
  happen(window)
  // A paint reported after the window was revealed must not arrange or show it again.
  window.emit('ready-to-show')
  expect(done).toEqual(['arrange', 'show'])
  focusWindow(window)
  expect(done).toEqual(['arrange', 'show', 'show', 'focus'])
})
