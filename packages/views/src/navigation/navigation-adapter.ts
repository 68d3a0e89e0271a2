/** The window's current location. */
export interface NavigationPlace {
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

/** Navigation for screens. Each kind of window provides its own implementation. */
export interface NavigationAdapter extends NavigationActions, NavigationPlace {}
