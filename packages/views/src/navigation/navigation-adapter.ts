/** Where the window is. */
export interface NavigationPlace {
  pathname: string
  searchParams: URLSearchParams
  /** With its "#", or empty. */
  hash: string
}

/** What moves the window. Test for an optional member before using it. */
export interface NavigationActions {
  push: (path: string) => void
  replace: (path: string) => void
  back: () => void
  forward?: () => void
  canGoBack?: () => boolean
  /** Its presence says that links may open tabs. */
  openInNewTab?: (path: string, title?: string, options?: { activate?: boolean }) => void
  openWorkspaceInNewWindow?: (slug: string) => void
  openIssueInNewWindow?: (path: string, title?: string) => void
  workspacesInOtherWindows?: () => string[]
  /** The web address of a path, for everybody else. */
  getShareableUrl: (path: string) => string
  prefetch?: (href: string) => void
  /** In a browser only: hands the page over to the desktop application. */
  openInDesktop?: () => void
}

/** How screens move: each kind of window supplies its own. */
export interface NavigationAdapter extends NavigationActions, NavigationPlace {}
