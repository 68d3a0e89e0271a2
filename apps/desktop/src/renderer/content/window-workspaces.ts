/** The workspaces that the other main windows show. */
export const otherWindowWorkspaces = (): string[] => window.desktopAPI?.getOtherWindowWorkspaces() ?? []

/** Shows a workspace in a main window of its own: the one that has it already, else a new one beside this. */
export function openWorkspaceInNewWindow(slug: string): void {
  void window.desktopAPI?.openWorkspaceWindow(slug)
}

/** The workspace that this main window was opened for. */
export function launchWorkspaceSlug(): string | undefined {
  const context = window.desktopAPI?.windowContext
  return context?.kind === 'main' ? context.workspaceSlug : undefined
}

/** The first workspace that no main window shows yet. */
export const nextWorkspaceForNewWindow = (
  slugs: readonly string[],
  activeSlug: string | null,
  elsewhere: readonly string[],
): string | undefined => slugs.find((slug) => slug !== activeSlug && !elsewhere.includes(slug))

interface WindowWorkspaceChoice {
  /** The user's workspaces, in the order of the list. */
  slugs: readonly string[]
  active: string | null
  /** For which the window was opened. */
  launch: string | undefined
  elsewhere: readonly string[]
}

/** The workspace that this window should show: what it was opened for, what it showed last, else one that no other window has. */
export function resolveWindowWorkspace({
  slugs,
  active,
  launch,
  elsewhere,
}: WindowWorkspaceChoice): string | undefined {
  // Once the window shows a workspace the person has chosen it, whatever the window was opened for.
  if (active !== null && slugs.includes(active)) return active
  if (launch !== undefined && slugs.includes(launch)) return launch
  return slugs.find((slug) => !elsewhere.includes(slug)) ?? slugs[0]
}
