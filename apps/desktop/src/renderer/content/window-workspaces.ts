/** The workspaces that the other main windows show. */
export const otherWindowWorkspaces = (): string[] => window.desktopAPI?.getOtherWindowWorkspaces() ?? []

/** Focuses the main window that shows the workspace, or opens a new one. */
export function openWorkspaceInNewWindow(slug: string): void {
  void window.desktopAPI?.openWorkspaceWindow(slug)
}

const SHOWN_KEY = 'quorvel_window_workspace'

/**
 * Remembers what this window shows until it is closed. The stored tabs only tell which workspace any window showed
 * last.
 */
export function rememberWindowWorkspace(slug: string | null): void {
  if (slug === null) sessionStorage.removeItem(SHOWN_KEY)
  else sessionStorage.setItem(SHOWN_KEY, slug)
}

/** The workspace that this main window showed before it was reloaded, or else the one for which it was opened. */
export function launchWorkspaceSlug(): string | undefined {
  const context = window.desktopAPI?.windowContext
  return context?.kind === 'main' ? (sessionStorage.getItem(SHOWN_KEY) ?? context.workspaceSlug) : undefined
}

/** Returns the first workspace that no main window shows. */
export const nextWorkspaceForNewWindow = (
  slugs: readonly string[],
  activeSlug: string | null,
  elsewhere: readonly string[],
): string | undefined => slugs.find((slug) => slug !== activeSlug && !elsewhere.includes(slug))
