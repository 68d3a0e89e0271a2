import type { BrowserWindow } from 'electron'
import { parseWorkspaceSlug, parseWorkspaceWindowPath } from '../shared/workspace-window.ts'
import { createMainWindow, dispatchToMainRenderer } from './main-window.ts'
import { mainWindows } from './open-windows.ts'
import { focusWindow } from './page-window.ts'

/** How far a new window stands from the one that asked for it, so that both are seen. */
const cascade = 28

/** Shows a workspace in the window that has it, or in a new one. */
export function openWorkspaceWindow(source: BrowserWindow, value: unknown): { ok: boolean } {
  const workspaceSlug = parseWorkspaceSlug(value)
  if (!workspaceSlug || !mainWindows.has(source)) return { ok: false }
  const shown = mainWindows.findByWorkspace(workspaceSlug)
  if (shown) focusWindow(shown)
  else {
    const { x, y, width, height } = source.getNormalBounds()
    createMainWindow({ x: x + cascade, y: y + cascade, width, height, workspaceSlug })
  }
  return { ok: true }
}

/** Lets the other window that shows a workspace take a request. False when there is none: the page then sees to it itself. */
export function handOffToWorkspaceWindow(source: BrowserWindow, value: unknown): boolean {
  if (typeof value !== 'object' || value === null || !mainWindows.has(source)) return false
  const request = value as { workspaceSlug?: unknown; path?: unknown; navigate?: unknown }
  const slug = parseWorkspaceSlug(request.workspaceSlug)
  const path = slug && parseWorkspaceWindowPath(slug, request.path)
  if (!slug || (request.path !== undefined && !path)) return false
  const window = mainWindows.findByWorkspace(slug, source)
  if (!window || window.isDestroyed()) return false
  if (path) dispatchToMainRenderer('workspace:open-path', { path, navigate: request.navigate === true }, window)
  else focusWindow(window)
  return true
}
