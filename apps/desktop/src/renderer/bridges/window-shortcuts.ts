import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import { useEffect } from 'react'
import { flushSync } from 'react-dom'
import { isWindowCovered, leaveOverlay, useWindowOverlayStore } from '../content/window-overlay-store.ts'
import { closeTabs } from '../tabs/navigation/kept-pages.ts'
import { showPath } from '../tabs/navigation/navigation-adapter.ts'
import { groupOf } from '../tabs/store/tab-group.ts'
import { getActiveTab, useTabStore } from '../tabs/store/tab-store.ts'

const activeTabs = () => {
  const state = useTabStore.getState()
  return groupOf(state, state.activeWorkspaceSlug)?.tabs ?? []
}

/**
 * Closes the page that covers the tabs, if any, and then runs `action`. Returns false if the user has to complete that
 * page first.
 */
function uncoverTabs(action: () => void): boolean {
  const covering = useWindowOverlayStore.getState()
  const hasWayBack = covering.overlay?.type !== 'onboarding' && useTabStore.getState().activeWorkspaceSlug !== null
  if (covering.overlay && !hasWayBack) return false
  leaveOverlay(() => {
    covering.close()
    action()
  })
  return true
}

/**
 * Cmd/Ctrl+W closes what the window shows: a page that covers the tabs, the active tab, or the window if neither can be
 * closed. Issue windows have no tabs. Asks first if that discards unsaved text.
 */
export function useCmdWCloseTab(): void {
  useEffect(
    () =>
      window.desktopAPI?.onCloseActiveTab(() => {
        if (isWindowCovered() && uncoverTabs(() => {})) return
        const { desktopAPI } = window
        const active = getActiveTab(useTabStore.getState())
        const hasMoreTabs = !isWindowCovered() && desktopAPI?.windowContext.kind === 'main' && activeTabs().length > 1
        if (hasMoreTabs && active) closeTabs('closeTab', active.id)
        else desktopAPI?.closeWindow()
      }),
    [],
  )
}

export function useOpenSettingsShortcut(): void {
  useEffect(
    () =>
      window.desktopAPI?.onOpenSettings(() => {
        const slug = useTabStore.getState().activeWorkspaceSlug
        if (slug !== null) uncoverTabs(() => showPath(workspaceScoped(slug).settings()))
      }),
    [],
  )
}

/** Cmd/Ctrl+1 to 8 select the tab at that position, Cmd/Ctrl+9 the last one. */
export function useTabSelectionShortcut(): void {
  useEffect(
    () =>
      window.desktopAPI?.onSelectTabShortcut((key) => {
        const tabs = activeTabs()
        const tab = key === 9 ? tabs.at(-1) : tabs[key - 1]
        // Rendered at once: the next keys belong to this tab.
        if (tab) uncoverTabs(() => flushSync(() => useTabStore.getState().setActiveTab(tab.id)))
      }),
    [],
  )
}

/**
 * Frames (plugin pages, HTML files) receive their own key events, so the main process reports Escape separately.
 * Pressing it twice closes the dialog around the focused frame. A single Escape is left to the frame, which may use it
 * to close a menu of its own.
 */
export function useEscapeFromFrames(): void {
  useEffect(() => {
    let previousFrame: Element | null = null
    return window.desktopAPI?.onEscape((isAgain) => {
      const { activeElement } = document
      const frame = activeElement instanceof HTMLIFrameElement ? activeElement : null
      if (isAgain && frame && frame === previousFrame && frame.closest('[role=dialog]'))
        frame.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
      previousFrame = frame
    })
  }, [])
}
