/*
 * Routes what pages ask or report about windows to the modules that manage them. Each handler
 * receives the window that sent the message, so a page acts on its own window without naming it.
 * Values are parsed before use, here or in the function they are passed to.
 */
import { parseMainRendererChannelState } from '../shared/main-renderer-messages.ts'
import { parseIssueWindowRequest } from '../shared/issue-window.ts'
import { parseWorkspaceSlug } from '../shared/workspace-window.ts'
import { createIssueWindow } from './issue-window.ts'
import { mainRendererMessages, mainWindows, scheduleWindowSessionSave } from './open-windows.ts'
import { answer, answerAtOnce, hear } from './page-door.ts'
import { windowForeground } from './window-foreground.ts'
import { handOffToWorkspaceWindow, openWorkspaceWindow } from './workspace-windows.ts'

/** Handles the pages' messages about windows. */
export function registerWindowRequests(): void {
  hear('window:close', (_value, { window }) => window.close())
  answer('window:open-issue', (request) => {
    const context = parseIssueWindowRequest(request)
    if (!context) return { ok: false, reason: 'invalid_request' }
    createIssueWindow(context)
    return { ok: true }
  })

  hear('main-renderer:channel-state', (value, { window }) => {
    const report = parseMainRendererChannelState(value)
    // Reports from windows that aren't main windows, such as issue windows, are ignored.
    if (report && mainWindows.has(window)) mainRendererMessages.setReady(window, report.channel, report.ready)
  })

  hear('window:report-workspace', (value, { window }) => {
    const slug = parseWorkspaceSlug(value)
    // Null is a valid report and goes on to setWorkspace. Other values that don't parse are
    // dropped, so a malformed report leaves the workspace as it was.
    if (value !== null && !slug) return
    if (mainWindows.setWorkspace(window, slug)) scheduleWindowSessionSave()
  })
  answerAtOnce('window:other-workspaces', (_value, { window }) =>
    mainWindows.has(window) ? mainWindows.otherWorkspaces(window) : [],
  )
  answerAtOnce('window:focus-workspace', (request, { window }) => handOffToWorkspaceWindow(window, request))
  answer('window:open-workspace', (slug, { window }) => openWorkspaceWindow(window, slug))

  answer('window:set-immersive', (immersive, { window }) => {
    // Electron offers this method on macOS only. Just the value true hides the buttons; everything
    // else shows them.
    if (process.platform === 'darwin') window.setWindowButtonVisibility(immersive !== true)
  })
  answer('window:foreground', (_value, { window }) => windowForeground(window))
}
