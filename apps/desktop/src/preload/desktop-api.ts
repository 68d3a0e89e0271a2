import { ipcRenderer } from 'electron'
import type { DesktopAPI, SignInToken } from '../shared/channels.ts'
import { isContextMenuRequest } from '../shared/context-menu.ts'
import { readDesktopWindowContext, readSystemLocale } from '../shared/launch-switches.ts'
import { ask, askAtOnce, subscribe, subscribeToMainRendererChannel, tell } from './messages.ts'
import { readAppInfo, readRuntimeConfig } from './start-values.ts'
import { voice } from './voice-api.ts'

const isTrue = (value: unknown) => value === true
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null)

export const desktopAPI: DesktopAPI = {
  appInfo: readAppInfo(askAtOnce('app:info'), process.platform),
  runtimeConfig: readRuntimeConfig(() => ipcRenderer.sendSync('app:runtime-config')),
  windowContext: readDesktopWindowContext(process.argv),
  systemLocale: readSystemLocale(process.argv),
  setLocale: (locale) => tell('locale:set', locale),
  onSystemLocaleChanged: (callback) => subscribe('locale:system-changed', callback),
  getLastFreeze: () => (askAtOnce('freeze:get-last') ?? null) as ReturnType<DesktopAPI['getLastFreeze']>,
  ackFreeze: (ts) => tell('freeze:ack', ts),
  setRendererRouteContext: (route) => tell('renderer:route-context', route),
  getDevToolbarVisible: () => askAtOnce('app:dev-toolbar-visible') === true,
  onDevToolbarVisibleChange: (callback) =>
    subscribe('app:dev-toolbar', (visible) => typeof visible === 'boolean' && callback(visible)),

  sealSecret: (text) => textOrNull(askAtOnce('secret:seal', text)),
  openSecret: (sealed) => textOrNull(askAtOnce('secret:open', sealed)),
  reportAuthSession: (userId) => tell('auth:session-state', userId),
  onAuthToken(callback: (token: string, source: SignInToken['source']) => void) {
    return subscribeToMainRendererChannel('auth:token', ({ token, source }) => callback(token, source))
  },
  onInviteOpen: (callback) => subscribeToMainRendererChannel('invite:open', callback),
  onIssueOpen: (callback) => subscribeToMainRendererChannel('issue:open', callback),
  onInboxOpen: (callback) => subscribeToMainRendererChannel('inbox:open', callback),
  closeWindow: () => tell('window:close'),
  quit: () => tell('app:quit'),
  onQuitRequest: (callback) => subscribe('quit:request', () => tell('quit:response', callback())),
  askAboutUnsavedText: () => ask('unsaved-text:ask'),
  openIssueWindow: (request) => ask('window:open-issue', request),
  setImmersiveMode: (immersive) => ask('window:set-immersive', immersive),
  reportWindowWorkspace: (slug) => tell('window:report-workspace', slug),
  getOtherWindowWorkspaces() {
    const answer = askAtOnce('window:other-workspaces')
    return Array.isArray(answer) ? answer.filter((slug) => typeof slug === 'string') : []
  },
  focusWorkspaceWindow(workspaceSlug, path, options) {
    const request = { workspaceSlug, ...(path !== undefined && { path }), navigate: options?.navigate === true }
    return askAtOnce('window:focus-workspace', request) === true
  },
  openWorkspaceWindow: (slug) => ask('window:open-workspace', slug),
  onOpenWorkspacePath: (callback) =>
    subscribeToMainRendererChannel('workspace:open-path', (message) => {
      if (typeof message?.path === 'string') callback({ path: message.path, navigate: isTrue(message.navigate) })
    }),
  onNavigationGesture: (callback) =>
    subscribe('navigation:gesture', (direction) => {
      if (direction === 'back' || direction === 'forward') callback(direction)
    }),

  openExternal: (url) => ask('shell:open-external', url),
  downloadURL: (url) => ask('file:download-url', url),
  showNotification: (payload) => tell('notification:show', payload),
  setUnreadBadge: (count) => tell('notification:unread', Math.max(0, Math.floor(count))),
  getWindowForeground: () => ask('window:foreground'),
  onWindowForegroundChanged: (callback) =>
    subscribe('window:foreground-changed', (foreground) => typeof foreground === 'boolean' && callback(foreground)),
  onContextMenu: (callback) =>
    subscribe('context-menu:request', (request) => isContextMenuRequest(request) && callback(request)),
  runContextMenuCommand: (command) => tell('context-menu:command', command),
  pickDirectory: (defaultPath) => ask('local-directory:pick', defaultPath),
  validateLocalDirectory: (path) => ask('local-directory:validate', path),
  readThemeFolder: () => ask('theme-folder:read'),
  onThemeFolderChange: (callback) => subscribe('theme-folder:changed', () => callback()),
  openThemeFolder: (name) => ask('theme-folder:open', name),
  writeThemeFolder: (name, files) => ask('theme-folder:write', { name, files }),

  onCloseActiveTab: (callback) => subscribe('tab:close-active', () => callback()),
  onEscape: (callback) => subscribe('key:escape', callback),
  onOpenSettings: (callback) => subscribeToMainRendererChannel('settings:open', () => callback()),
  onSelectTabShortcut: (callback) =>
    subscribeToMainRendererChannel('tab:select-by-shortcut', (tab) => {
      if (Number.isInteger(tab) && tab >= 1 && tab <= 9) callback(tab)
    }),
  onNewWindowShortcut: (callback) => subscribeToMainRendererChannel('window:new-by-shortcut', () => callback()),

  voice,
}
