import { workspaceScoped } from '@quorvel/core/paths/workspace-paths.ts'
import { useEffect } from 'react'
import { groupOf } from '../tabs/store/tab-group.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'

const activeTabs = () => {
  const state = useTabStore.getState()
  return groupOf(state, state.activeWorkspaceSlug)?.tabs ?? []
}

/** Cmd/Ctrl+W closes the active tab, or the window if it is the only tab. Issue windows have no tabs. */
export function useCmdWCloseTab(): void {
  useEffect(() => {
    const { desktopAPI } = window
    return desktopAPI?.onCloseActiveTab(() => {
      const hasMoreTabs = desktopAPI.windowContext.kind === 'main' && activeTabs().length > 1
      if (hasMoreTabs) useTabStore.getState().closeActiveTab()
      else desktopAPI.closeWindow()
    })
  }, [])
}

export function useOpenSettingsShortcut(): void {
  useEffect(
    () =>
      window.desktopAPI?.onOpenSettings(() => {
        const tabs = useTabStore.getState()
        const slug = tabs.activeWorkspaceSlug
        if (slug !== null) tabs.openTab(workspaceScoped(slug).settings(), '', { activate: true })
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
        if (tab) useTabStore.getState().setActiveTab(tab.id)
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
