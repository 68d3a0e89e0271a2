/** The open main windows, the workspace that each shows, and the order in which they were focused. */
export class MainWindowRegistry<Window extends object> {
  /**
   * This map and the focus order must hold the same windows: lookups search the order, while
   * membership and slugs come from here.
   */
  readonly #workspaces = new Map<Window, string | undefined>() // in creation order
  #focusOrder: Window[] = [] // most recent first

  get size(): number {
    return this.#workspaces.size
  }

  add(window: Window, slug: string | undefined): void {
    if (this.has(window)) return
    this.#workspaces.set(window, slug)
    // A new window counts as the most recent one even before it receives focus.
    this.#focusOrder.unshift(window)
  }

  remove(window: Window): void {
    this.#workspaces.delete(window)
    this.#focusOrder = this.#focusOrder.filter((other) => other !== window)
  }

  has(window: Window): boolean {
    return this.#workspaces.has(window)
  }

  focus(window: Window): void {
    // With the order [c, b, a], focusing a gives [a, c, b]. An unknown window is ignored, so a
    // late event can't bring back a removed one.
    if (this.has(window)) this.#focusOrder = [window, ...this.#focusOrder.filter((other) => other !== window)]
  }

  /** Returns whether the workspace changed. */
  setWorkspace(window: Window, slug: string | undefined): boolean {
    if (!this.has(window) || this.workspaceOf(window) === slug) return false
    this.#workspaces.set(window, slug)
    return true
  }

  workspaceOf(window: Window): string | undefined {
    return this.#workspaces.get(window)
  }

  /**
   * When several windows show the same workspace, the one focused last is returned.
   */
  findByWorkspace(slug: string, except?: Window): Window | undefined {
    return this.#focusOrder.find((window) => window !== except && this.workspaceOf(window) === slug)
  }

  mostRecent(except?: Window): Window | undefined {
    return this.#focusOrder.find((window) => window !== except)
  }

  all(): Window[] {
    return [...this.#workspaces.keys()]
  }

  otherWorkspaces(window: Window): string[] {
    const shown = this.all().map((other) => (other === window ? undefined : this.workspaceOf(other)))
    // The window's own slug still appears if another window shows the same workspace. The set
    // drops duplicates and keeps creation order.
    return [...new Set(shown.filter((slug) => slug !== undefined))]
  }
}
