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

interface WindowWorkspaceChoice {
  /** The slugs of the user's workspaces, in list order. */
  slugs: readonly string[]
  active: string | null
  /** The workspace for which the window was opened. */
  launch: string | undefined
  elsewhere: readonly string[]
}

/**
 * Returns the workspace that this window should show: the active one, the one it was opened for, or one that no
 * other window shows.
 */
export function resolveWindowWorkspace({
  slugs,
  active,
  launch,
  elsewhere,
}: WindowWorkspaceChoice): string | undefined {
  // The active workspace comes first, because the user may have switched since the window was opened.
  if (active !== null && slugs.includes(active)) return active
  if (launch !== undefined && slugs.includes(launch)) return launch
  return slugs.find((slug) => !elsewhere.includes(slug)) ?? slugs[0]
}
