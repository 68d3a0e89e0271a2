import type { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import type * as own from './electron.ts'

/** The names of members whose type differs from Electron's. */
type Differing<Real, Own, Smaller = never> = Exclude<
  { [Name in keyof Own & keyof Real]: Own[Name] extends Real[Name] ? never : Name }[keyof Own & keyof Real],
  // Event methods are excluded, because Electron declares an overload for every event.
  keyof EventEmitter | Smaller
>
type Agrees<Names extends never> = Names

type Window = InstanceType<typeof own.BrowserWindow>
type WindowGivers = 'fromId' | 'fromWebContents' | 'getAllWindows' | 'getFocusedWindow' | 'prototype'
type MenuParts = 'append' | 'insert' | 'items' | 'getMenuItemById'

/**
 * Causes a type error if the stand-in's types don't match Electron's. The third type argument lists members that
 * return windows, pages, menus or images. Those are smaller here.
 */
export interface Agreement {
  exports: Agrees<Exclude<keyof typeof own, keyof typeof Electron | 'runDesktopShell'>>
  app: Agrees<Differing<Electron.App, typeof own.app>>
  commandLine: Agrees<Differing<Electron.CommandLine, typeof own.app.commandLine>>
  windows: Agrees<Differing<typeof Electron.BrowserWindow, typeof own.BrowserWindow, WindowGivers>>
  window: Agrees<Differing<Electron.BrowserWindow, Window, 'webContents'>>
  page: Agrees<Differing<Electron.WebContents, Window['webContents'], 'mainFrame' | 'session' | 'capturePage'>>
  session: Agrees<Differing<Electron.Session, typeof own.session.defaultSession, 'webRequest'>>
  requests: Agrees<Differing<Electron.WebRequest, typeof own.session.defaultSession.webRequest>>
  messages: Agrees<Differing<Electron.IpcMain, typeof own.ipcMain>>
  dialog: Agrees<Differing<Electron.Dialog, typeof own.dialog>>
  clipboard: Agrees<Differing<Electron.Clipboard, typeof own.clipboard>>
  screen: Agrees<Differing<Electron.Screen, typeof own.screen>>
  safeStorage: Agrees<Differing<Electron.SafeStorage, typeof own.safeStorage>>
  shell: Agrees<Differing<Electron.Shell, typeof own.shell>>
  notification: Agrees<Differing<Electron.Notification, InstanceType<typeof own.Notification>>>
  menu: Agrees<Differing<Electron.Menu, InstanceType<typeof own.Menu>, MenuParts>>
  menuItem: Agrees<Differing<Electron.MenuItem, InstanceType<typeof own.MenuItem>, 'submenu'>>
  theme: Agrees<Differing<Electron.NativeTheme, typeof own.nativeTheme>>
  protocol: Agrees<Differing<Electron.Protocol, typeof own.protocol>>
  utility: Agrees<Differing<Electron.UtilityProcess, ReturnType<typeof own.utilityProcess.fork>>>
  updater: Agrees<Differing<Electron.AutoUpdater, typeof own.autoUpdater>>
}
