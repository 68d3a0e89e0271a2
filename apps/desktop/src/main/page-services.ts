/*
 * Connects the requests of pages to the services of the main process. One function calls the
 * registration of each service and passes on what several of them share: the user data folder, the
 * default session, the runtime configuration and the state of the open windows. The services don't
 * import that wiring, so a new dependency of the notifications, for example, is supplied here.
 */
import type { RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { app, session } from 'electron'
import { operatingSystemOf } from '../shared/operating-system.ts'
import { getAppVersion } from './app-version.ts'
import { authSessionGeneration, registerAuthSession } from './auth-session.ts'
import { devToolbarPreferencesPath, installDevToolbarToggle } from './dev-toolbar-toggle.ts'
import { clearStoredResponses } from './clear-stored-responses.ts'
import { registerDownloads } from './downloads.ts'
import { registerExternalLinks } from './external-url.ts'
import { freezeBreadcrumbPath, registerFreezeBreadcrumb } from './freeze-breadcrumb.ts'
import { isDevelopment } from './identity.ts'
import { registerPageLocale } from './locale.ts'
import { dispatchToMainRenderer } from './main-window.ts'
import { NotificationGate } from './notification-gate.ts'
import { registerNotifications } from './notifications.ts'
import { authSessionCoordinator, mainWindows } from './open-windows.ts'
import { pageAddress } from './page-address.ts'
import { answerAtOnce } from './page-door.ts'
import { installPermissionGuard } from './permissions.ts'
import { registerRouteReports } from './route-contexts.ts'
import { registerSecrets } from './secrets.ts'
import { registerServerAccess } from './server-access.ts'
import { registerWindowRequests } from './window-requests.ts'

/** Registers everything that a page requests while it loads. Must be called before the first window opens. */
export function registerPageServices(runtimeConfigResult: RuntimeConfigResult): void {
  const userData = app.getPath('userData')
  answerAtOnce('app:info', () => ({ version: getAppVersion(), os: operatingSystemOf(process.platform) }))
  // Each page gets the result that was passed in at registration. Nothing is loaded again per
  // request.
  answerAtOnce('app:runtime-config', () => runtimeConfigResult)
  installPermissionGuard(session.defaultSession, pageAddress())
  clearStoredResponses(session.defaultSession, userData)
  registerServerAccess(session.defaultSession, runtimeConfigResult)
  registerExternalLinks()
  registerDownloads()
  registerFreezeBreadcrumb(freezeBreadcrumbPath(userData))
  // Both conditions must hold, so the variable has no effect outside development. It is compared
  // as text: "1" or "TRUE" leaves the toggle off.
  installDevToolbarToggle({
    enabled: isDevelopment() && import.meta.env['MAIN_VITE_DEV_TOOLBAR'] === 'true',
    preferencesPath: devToolbarPreferencesPath(userData),
  })
  registerRouteReports()
  registerWindowRequests()
  registerSecrets()
  registerAuthSession()
  registerPageLocale()
  // All windows must share this one gate. With a gate for each window, every window that requests
  // the same item could show its own notification.
  registerNotifications({
    notificationGate: new NotificationGate(),
    isMainWindow: (window) => mainWindows.has(window),
    // Either check is enough, so that issue windows can request notifications as well as main
    // windows.
    isOnCurrentAccount: (window) =>
      authSessionCoordinator.hasActiveMainSession(window) || authSessionCoordinator.isCurrentIssueSession(window),
    authSessionGeneration,
    // Wrapped in a function, because the method reads private fields and would throw if it were
    // passed on without its registry.
    findByWorkspace: (slug) => mainWindows.findByWorkspace(slug),
    dispatchToMainRenderer,
  })
}
