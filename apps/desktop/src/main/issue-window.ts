import type { IssueWindowContext } from '@quorvel/core/desktop/bridge.ts'
import { encodeIssueWindowArgument } from '../shared/issue-window.ts'
import { installWindowShortcutHandler } from './keyboard-shortcuts.ts'
import { dispatchToMainRenderer } from './main-window.ts'
import { authSessionCoordinator, issueWindows } from './open-windows.ts'
import { createPageWindow, furnishWindow, loadRenderer, showWhenReady } from './page-window.ts'
import { noteRoute } from './route-contexts.ts'

export function createIssueWindow(context: IssueWindowContext): void {
  const window = createPageWindow(
    {
      width: 960,
      height: 760,
      minWidth: 720,
      minHeight: 520,
      title: context.title,
      trafficLightPosition: { x: 16, y: 17 },
    },
    [encodeIssueWindowArgument(context)],
  )
  issueWindows.add(window)
  authSessionCoordinator.registerIssueWindow(window)
  window.on('closed', () => {
    issueWindows.delete(window)
    authSessionCoordinator.unregisterIssueWindow(window)
  })
  showWhenReady(window)
  furnishWindow(window, 'issue')
  installWindowShortcutHandler(window, dispatchToMainRenderer)
  // If the page crashes before it reports its route, the crash record contains this one.
  noteRoute(window.webContents, { surface: 'tab', path: context.path })
  loadRenderer(window)
}
