import { recordOf } from '@quorvel/core/lib/is-record.ts'
import type { BrowserWindow } from 'electron'
import { parseWorkspaceSlug, parseWorkspaceWindowPath } from '../shared/workspace-window.ts'
import { createMainWindow, dispatchToMainRenderer } from './main-window.ts'
import { mainWindows } from './open-windows.ts'
import { focusWindow } from './page-window.ts'

/** The offset of a new window from the one that opened it, so that both are visible. */
const cascade = 28

/** Focuses the window that shows the workspace, or opens a new one. */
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

/**
 * Passes a request on to another window that shows the workspace. Returns false if there is none, so that the page
 * handles it itself.
 */
export function handOffToWorkspaceWindow(source: BrowserWindow, value: unknown): boolean {
  if (!mainWindows.has(source)) return false
  const { workspaceSlug, path: requested, navigate } = recordOf(value)
  const slug = parseWorkspaceSlug(workspaceSlug)
  const path = slug && parseWorkspaceWindowPath(slug, requested)
  if (!slug || (requested !== undefined && !path)) return false
  const window = mainWindows.findByWorkspace(slug, source)
  if (!window || window.isDestroyed()) return false
  if (path) dispatchToMainRenderer('workspace:open-path', { path, navigate: navigate === true }, window)
  else focusWindow(window)
  return true
}
