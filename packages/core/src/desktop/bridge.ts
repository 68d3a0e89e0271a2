/**
 * The API that the desktop offers to the page: three objects that the preload script adds to each page. The main
 * process, the preload script and the screens share these types.
 */

export type OperatingSystem = 'macos' | 'windows' | 'linux' | 'unknown'

export interface AppInfo {
  version: string
  os: OperatingSystem
}

/** The server's URLs, without a trailing slash or query. */
export interface RuntimeConfig {
  schemaVersion: 1
  apiUrl: string
  wsUrl: string
  appUrl: string
}

export type RuntimeConfigResult = { ok: true; config: RuntimeConfig } | { ok: false; error: { message: string } }

export interface MainWindowContext {
  kind: 'main'
  workspaceSlug?: string
}

export interface IssueWindowContext {
  kind: 'issue'
  path: string
  title: string
  workspaceSlug: string
  issueId: string
}

export type DesktopWindowContext = MainWindowContext | IssueWindowContext

export interface IssueWindowRequest {
  path: string
  title: string
}

export interface RendererRoute {
  surface: 'login' | 'overlay' | 'tab'
  path: string
}

export interface RendererRouteContext extends RendererRoute {
  reportedAt: string
}

/** The stored record of the last page crash or hang. */
export interface FreezeBreadcrumb {
  ownerId: string
  kind: 'render-process-gone' | 'unresponsive'
  context: {
    desktopRoute?: RendererRouteContext
    details?: { reason?: string; exitCode?: number }
    [key: string]: unknown
  }
  ts: number
  version: string
}

export interface NativeNotificationPayload {
  slug: string
  itemId: string
  title: string
  body: string
  chatSessionId?: string
  issueKey?: string
}

/** Sent to a page when somebody clicks a notification, to open its item. */
export interface InboxOpenMessage {
  slug: string
  itemId: string
  chatSessionId?: string
  issueKey?: string
}

export interface WorkspacePathMessage {
  path: string
  navigate: boolean
}

export interface ContextMenuRequest {
  id: number
  x: number
  y: number
  isEditable: boolean
  canCut: boolean
  canCopy: boolean
  canPaste: boolean
  canSelectAll: boolean
  suggestions: string[]
  canAddToDictionary: boolean
  hasLink: boolean
  hasImage: boolean
}

export type ContextMenuAction =
  | 'addToDictionary'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'openLink'
  | 'copyLink'
  | 'copyImage'

export type ContextMenuCommand =
  | { id: number; type: ContextMenuAction }
  | { id: number; type: 'replaceMisspelling'; index: number }

export type PickDirectoryResult =
  | { ok: true; path: string; basename: string }
  | { ok: false; reason: 'no_window' | 'cancelled' | 'error'; error?: string }

export type LocalDirectoryResult =
  | { ok: true; is_git_repo: boolean }
  | {
      ok: false
      reason: 'not_absolute' | 'not_found' | 'not_a_directory' | 'not_readable' | 'not_writable' | 'error'
      error?: string
    }

export interface ThemeFile {
  path: string
  data: Uint8Array
}

export interface ThemeFolderSnapshot {
  path: string
  entries: ({ folder: string; files: ThemeFile[] } | { folder: string; error: string })[]
}

export type OpenThemeFolderResult = { ok: true } | { ok: false; error: string }
export type WriteThemeFolderResult =
  | { ok: true }
  | { ok: false; reason: 'invalid' | 'exists' | 'error'; error?: string }

/** Removes the listener. */
export type Unsubscribe = () => void

/** A speech model that runs on this machine. */
export interface VoiceModelState {
  id: string
  name: string
  author: string
  licenseUrl: string
  /** Language codes in display order. */
  languages: string[]
  /** Whether the spoken language can be specified. */
  languageHint: boolean
  highlight?: 'accurate' | 'fast'
  sizeBytes: number
  status: 'absent' | 'downloading' | 'ready'
  /** Progress of a running download. */
  receivedBytes: number
  /** Why the last download failed. */
  error?: string
}

export interface VoiceModelsSnapshot {
  /** False if this build has no speech engine, or no model for it. */
  engineAvailable: boolean
  models: VoiceModelState[]
}

export interface VoiceRequest {
  modelId: string
  language: string
  /** Names and words that the model should recognise. */
  hotwords: string[]
}

/** The recording: mono, 16,000 samples per second. */
export interface VoiceTranscribeRequest extends VoiceRequest {
  samples: Float32Array
}

export type VoiceTranscribeResult =
  | { ok: true; text: string }
  | { ok: false; reason: 'failed' | 'engine-unavailable' | 'model-missing'; error?: string }

export type VoiceHistoryStatus = 'transcribing' | 'done' | 'failed' | 'interrupted'

/** A dictation stored on this machine. */
export interface VoiceHistoryEntry {
  id: string
  /** Milliseconds since 1970. */
  createdAt: number
  durationMs: number
  status: VoiceHistoryStatus
  /** Empty until it has been transcribed. */
  text: string
}

export interface VoiceHistorySaveRequest {
  audio: Uint8Array
  mimeType: string
  durationMs: number
  /** Null keeps dictations until the storage limit is reached. */
  keepDays: number | null
}

export interface VoiceAPI {
  listModels(): Promise<VoiceModelsSnapshot>
  onModelsChanged(callback: (snapshot: VoiceModelsSnapshot) => void): Unsubscribe
  downloadModel(id: string): Promise<void>
  cancelDownload(id: string): Promise<void>
  deleteModel(id: string): Promise<void>
  /** Loads the model while the person is still speaking. */
  prepare(request: VoiceRequest): void
  transcribe(request: VoiceTranscribeRequest): Promise<VoiceTranscribeResult>
  history: {
    list(): Promise<VoiceHistoryEntry[]>
    onChanged(callback: () => void): Unsubscribe
    save(recording: VoiceHistorySaveRequest): Promise<VoiceHistoryEntry | null>
    update(id: string, change: { status: VoiceHistoryStatus; text?: string }): Promise<void>
    audio(id: string): Promise<{ audio: Uint8Array; mimeType: string } | null>
    remove(id: string): Promise<void>
    setRetention(keepDays: number | null): Promise<void>
    clear(): Promise<void>
  }
}

export interface DesktopAPI {
  appInfo: AppInfo
  runtimeConfig: RuntimeConfigResult
  windowContext: DesktopWindowContext
  systemLocale: string
  setLocale(locale: string): void
  onSystemLocaleChanged(callback: (locale: string) => void): Unsubscribe
  getLastFreeze(): FreezeBreadcrumb | null
  ackFreeze(ts: number): void
  setRendererRouteContext(route: RendererRoute): void
  getDevToolbarVisible(): boolean
  onDevToolbarVisibleChange(callback: (visible: boolean) => void): Unsubscribe

  /** Encrypts a text with the system's keychain. Null if there is none. Synchronous, so it blocks the page. */
  sealSecret(text: string): string | null
  /**
   * Decrypts a text from `sealSecret`. Null if another application or machine encrypted it. Synchronous, so it blocks
   * the page.
   */
  openSecret(sealed: string): string | null
  reportAuthSession(userId: string | null): void
  /** A token from a link can belong to anybody, so ask the person before it replaces a session. */
  onAuthToken(callback: (token: string, source: 'link' | 'development') => void): Unsubscribe
  onInviteOpen(callback: (invitationId: string) => void): Unsubscribe
  onIssueOpen(callback: (link: string) => void): Unsubscribe
  onInboxOpen(callback: (item: InboxOpenMessage) => void): Unsubscribe
  closeWindow(): void
  /**
   * Calls `callback` before the application quits, installs an update or signs out. If `callback` returns true, the
   * application waits until the page calls `quit`.
   */
  onQuitRequest(callback: () => boolean): Unsubscribe
  quit(): void
  /**
   * Asks in every window with unsaved text whether to discard the text. The promise resolves once no window has unsaved
   * text, and never if the person keeps some.
   */
  askAboutUnsavedText(): Promise<void>
  openIssueWindow(request: IssueWindowRequest): Promise<{ ok: true } | { ok: false; reason: 'invalid_request' }>
  setImmersiveMode(immersive: boolean): Promise<void>
  reportWindowWorkspace(slug: string | null): void
  getOtherWindowWorkspaces(): string[]
  focusWorkspaceWindow(slug: string, path?: string, options?: { navigate?: boolean }): boolean
  openWorkspaceWindow(slug: string): Promise<{ ok: boolean }>
  onOpenWorkspacePath(callback: (message: WorkspacePathMessage) => void): Unsubscribe
  onNavigationGesture(callback: (direction: 'back' | 'forward') => void): Unsubscribe

  openExternal(url: string): Promise<void>
  downloadURL(url: string): Promise<void>
  showNotification(payload: NativeNotificationPayload): void
  setUnreadBadge(count: number): void
  getWindowForeground(): Promise<boolean>
  onWindowForegroundChanged(callback: (foreground: boolean) => void): Unsubscribe
  onContextMenu(callback: (request: ContextMenuRequest) => void): Unsubscribe
  runContextMenuCommand(command: ContextMenuCommand): void
  pickDirectory(defaultPath?: string): Promise<PickDirectoryResult>
  validateLocalDirectory(path: string): Promise<LocalDirectoryResult>
  readThemeFolder(): Promise<ThemeFolderSnapshot>
  onThemeFolderChange(callback: () => void): Unsubscribe
  openThemeFolder(name?: string): Promise<OpenThemeFolderResult>
  writeThemeFolder(name: string, files: ThemeFile[]): Promise<WriteThemeFolderResult>

  onCloseActiveTab(callback: () => void): Unsubscribe
  /**
   * Calls `callback` when Escape is pressed, even inside an embedded frame, whose key events the page doesn't receive.
   * `isAgain` tells whether the previous key was Escape, too.
   */
  onEscape(callback: (isAgain: boolean) => void): Unsubscribe
  onOpenSettings(callback: () => void): Unsubscribe
  onSelectTabShortcut(callback: (tabNumber: number) => void): Unsubscribe
  onNewWindowShortcut(callback: () => void): Unsubscribe

  voice: VoiceAPI
}

export type DaemonState =
  | 'stopped'
  | 'starting'
  | 'running'
  | 'stopping'
  | 'cli_not_found'
  | 'installing_cli'
  | 'recovery_paused'
  | 'auth_expired'

export interface DaemonStatus {
  state: DaemonState
  pid?: number
  uptime?: string
  daemonId?: string
  deviceName?: string
  agents?: string[]
  workspaceCount?: number
  profile?: string
  serverUrl?: string
  externallyManaged?: boolean
}

export interface DaemonPrefs {
  autoStart: boolean
  autoStop: boolean
}

export type RuntimeProbe =
  | { probeResult: 'error' }
  | {
      probeResult: 'success'
      runtimeCount: number
      providerSummary: Record<string, number>
      onlineCount: number
      offlineCount: number
    }

export interface DaemonActionResult {
  success: boolean
  /** A message for the person, in the application's language. */
  error?: string
}

export interface DaemonAPI {
  start(): Promise<DaemonActionResult>
  stop(): Promise<DaemonActionResult>
  restart(): Promise<DaemonActionResult>
  getStatus(): Promise<DaemonStatus>
  onStatusChange(callback: (status: DaemonStatus) => void): Unsubscribe
  probeRuntimes(): Promise<RuntimeProbe>
  getHostName(): Promise<string>
  focusEnvironment(key: string): Promise<{ ok: true } | { ok: false; reason: string; error?: string }>
  setTargetApiUrl(url: string): Promise<void>
  syncToken(token: string, userId: string): Promise<void>
  clearToken(): Promise<void>
  reauthenticate(token: string, userId: string): Promise<DaemonActionResult>
  isCliInstalled(): Promise<boolean>
  getPrefs(): Promise<DaemonPrefs>
  setPrefs(prefs: Partial<DaemonPrefs>): Promise<DaemonPrefs>
  autoStart(): Promise<void>
  retryInstall(): Promise<void>
  startLogStream(): void
  stopLogStream(): void
  onLogLine(callback: (line: string) => void): Unsubscribe
  openLogFile(): Promise<DaemonActionResult>
}

export type UpdateFailureReason = 'unavailable' | 'network' | 'unknown'

export type UpdateDownloadState =
  | { status: 'idle' }
  | { status: 'downloading'; version: string }
  | { status: 'downloaded'; version: string }
  | { status: 'error'; reason: UpdateFailureReason }

export interface UpdateInfo {
  version: string
  /** In the format of the update feed. */
  releaseNotes?: string | { version: string; note: string | null }[] | null
}

export type UpdateCheckResult =
  | {
      ok: true
      currentVersion: string
      latestVersion: string
      available: boolean
      downloadState: UpdateDownloadState
    }
  | { ok: false; error: string; reason: UpdateFailureReason }

export interface UpdaterPreferences {
  automaticUpdates: boolean
}

export interface UpdaterAPI {
  getDownloadState(): Promise<UpdateDownloadState>
  onDownloadState(callback: (state: UpdateDownloadState) => void): Unsubscribe
  onUpdateAvailable(callback: (update: UpdateInfo) => void): Unsubscribe
  onUpdateDownloaded(callback: (update: UpdateInfo) => void): Unsubscribe
  onDownloadProgress(callback: (progress: { percent: number }) => void): Unsubscribe
  downloadUpdate(): Promise<void>
  installUpdate(): Promise<void>
  getPreferences(): Promise<UpdaterPreferences>
  setAutomaticUpdates(enabled: boolean): Promise<UpdaterPreferences>
  checkForUpdates(): Promise<UpdateCheckResult>
}

/** The desktop's objects on `window`. All are absent in a browser and in tests. */
export interface DesktopGlobals {
  desktopAPI?: DesktopAPI
  daemonAPI?: DaemonAPI
  updater?: UpdaterAPI
}
