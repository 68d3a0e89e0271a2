import type {
  AppInfo,
  ContextMenuRequest,
  DaemonAPI,
  DaemonStatus,
  DesktopAPI,
  FreezeBreadcrumb,
  InboxOpenMessage,
  RuntimeConfigResult,
  Unsubscribe,
  UpdateDownloadState,
  UpdateInfo,
  UpdaterAPI,
  VoiceAPI,
  VoiceModelsSnapshot,
  WorkspacePathMessage,
} from '@quorvel/core/desktop/bridge.ts'

export type { AppInfo, DaemonAPI, DesktopAPI, RuntimeConfigResult, Unsubscribe, UpdaterAPI, VoiceAPI }

/**
 * All messages between the main process and its pages. Each carries one value. The main process treats values from
 * a page as `unknown` until it has parsed them.
 */

type Answer<Operation> = Operation extends (...args: never[]) => Promise<infer Result> ? Result : never

/** Requests from a page with an asynchronous response. */
export interface Asks {
  'window:open-issue': Answer<DesktopAPI['openIssueWindow']>
  'window:open-workspace': Answer<DesktopAPI['openWorkspaceWindow']>
  'window:set-immersive': void
  'window:foreground': boolean
  'unsaved-text:ask': void
  'shell:open-external': void
  'file:download-url': void
  'local-directory:pick': Answer<DesktopAPI['pickDirectory']>
  'local-directory:validate': Answer<DesktopAPI['validateLocalDirectory']>
  'theme-folder:read': Answer<DesktopAPI['readThemeFolder']>
  'theme-folder:open': Answer<DesktopAPI['openThemeFolder']>
  'theme-folder:write': Answer<DesktopAPI['writeThemeFolder']>

  'voice:list-models': VoiceModelsSnapshot
  'voice:download-model': void
  'voice:cancel-download': void
  'voice:delete-model': void
  'voice:transcribe': Answer<VoiceAPI['transcribe']>
  'voice:history:list': Answer<VoiceAPI['history']['list']>
  'voice:history:save': Answer<VoiceAPI['history']['save']>
  'voice:history:update': void
  'voice:history:audio': Answer<VoiceAPI['history']['audio']>
  'voice:history:remove': void
  'voice:history:retention': void
  'voice:history:clear': void

  'daemon:start': Answer<DaemonAPI['start']>
  'daemon:stop': Answer<DaemonAPI['stop']>
  'daemon:restart': Answer<DaemonAPI['restart']>
  'daemon:get-status': DaemonStatus
  'daemon:probe-runtimes': Answer<DaemonAPI['probeRuntimes']>
  'daemon:get-host-name': string
  'daemon:focus-environment': Answer<DaemonAPI['focusEnvironment']>
  'daemon:set-target-api-url': void
  'daemon:sync-token': void
  'daemon:clear-token': void
  'daemon:reauthenticate': Answer<DaemonAPI['reauthenticate']>
  'daemon:is-cli-installed': boolean
  'daemon:get-prefs': Answer<DaemonAPI['getPrefs']>
  'daemon:set-prefs': Answer<DaemonAPI['setPrefs']>
  'daemon:auto-start': void
  'daemon:retry-install': void
  'daemon:open-log-file': Answer<DaemonAPI['openLogFile']>

  'updater:get-download-state': UpdateDownloadState
  'updater:download': void
  'updater:install': void
  'updater:get-preferences': Answer<UpdaterAPI['getPreferences']>
  'updater:set-automatic-updates': Answer<UpdaterAPI['setAutomaticUpdates']>
  'updater:check': Answer<UpdaterAPI['checkForUpdates']>
}

/** Synchronous requests. The page is blocked until the response arrives, so the handlers must be fast. */
export interface BlockingAsks {
  'app:info': AppInfo
  'app:runtime-config': RuntimeConfigResult
  'freeze:get-last': FreezeBreadcrumb | null
  'app:dev-toolbar-visible': boolean
  'secret:seal': string | null
  'secret:open': string | null
  'window:other-workspaces': string[]
  'window:focus-workspace': boolean
}

/** Messages from a page without a response. */
export type Tell =
  | 'locale:set'
  | 'freeze:ack'
  | 'renderer:route-context'
  | 'main-renderer:channel-state'
  | 'app:server'
  | 'app:quit'
  | 'quit:response'
  | 'auth:session-state'
  | 'window:close'
  | 'window:report-workspace'
  | 'notification:show'
  | 'notification:unread'
  | 'context-menu:command'
  | 'voice:prepare'
  | 'daemon:start-log-stream'
  | 'daemon:stop-log-stream'

/**
 * `source` matters because any web page can open a sign-in link, so its token needs a confirmation. That of a
 * development run doesn't.
 */
export interface SignInToken {
  token: string
  source: 'link' | 'development'
}

/** Messages to a main window that must not be lost. They are queued until the page listens. */
export interface QueuedPushes {
  'auth:token': SignInToken
  'invite:open': string
  'issue:open': string
  'inbox:open': InboxOpenMessage
  'settings:open': null
  'tab:select-by-shortcut': number
  'workspace:open-path': WorkspacePathMessage
  'window:new-by-shortcut': null
}

export const mainRendererMessageChannels = [
  'auth:token',
  'invite:open',
  'issue:open',
  'inbox:open',
  'settings:open',
  'tab:select-by-shortcut',
  'workspace:open-path',
  'window:new-by-shortcut',
] as const satisfies (keyof QueuedPushes)[]

/** Messages to pages. Except for those above, they are lost if the page doesn't listen. */
export interface Pushes extends QueuedPushes {
  'locale:system-changed': string
  'app:dev-toolbar': boolean
  'window:foreground-changed': boolean
  'navigation:gesture': 'back' | 'forward'
  'tab:close-active': null
  'quit:request': null
  /** Sent when Escape is pressed. The value tells whether the previous key was Escape, too. */
  'key:escape': boolean
  'context-menu:request': ContextMenuRequest
  'theme-folder:changed': null
  'voice:models': VoiceModelsSnapshot
  'voice:history:changed': null
  'daemon:status': DaemonStatus
  'daemon:log-line': string
  'updater:download-state': UpdateDownloadState
  'updater:update-available': UpdateInfo
  'updater:update-downloaded': UpdateInfo
  'updater:download-progress': { percent: number }
}
