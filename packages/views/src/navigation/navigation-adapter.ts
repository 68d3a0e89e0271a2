/** The window's current location. */
export interface NavigationPlace {
  /** The active tab. Undefined in windows without tabs. */
  tabId?: string | undefined
  pathname: string
  searchParams: URLSearchParams
  /** Includes the "#", or is empty. */
  hash: string
}

/** Navigation functions. Check the optional ones before calling them. */
export interface NavigationActions {
  push: (path: string) => void
  replace: (path: string) => void
  back: () => void
  forward?: () => void
  canGoBack?: () => boolean
  /** Opens a path in a new application tab. Undefined in windows without tabs. */
  openInNewTab?: (path: string, title?: string, options?: { activate?: boolean }) => void
  openWorkspaceInNewWindow?: (slug: string) => void
  openIssueInNewWindow?: (path: string, title?: string) => void
  workspacesInOtherWindows?: () => string[]
  /** The web address of a path, for sharing. */
  getShareableUrl: (path: string) => string
  prefetch?: (href: string) => void
  /** Opens the current page in the desktop application. Undefined in the desktop application itself. */
  openInDesktop?: () => void
}

/**
 * The actions that components get. Inside a page and in dialogs they belong to the open page: once another page or tab
 * has been opened, a request that finishes late no longer navigates. Clicks and keys always do.
 */
export interface PageActions extends NavigationActions {
  /**
   * `otherwise` is for the case that the page has been left meanwhile. It is then shown as a toast, with a button that
   * opens the path.
   */
  push: (path: string, otherwise?: string) => void
  replace: (path: string, otherwise?: string) => void
  /** Whether the page is still open. A result that it can't show any more belongs in a toast. */
  isPageOpen: () => boolean
}

/** Navigation for screens. Each kind of window provides its own implementation. */
export interface NavigationAdapter extends NavigationActions, NavigationPlace {}
