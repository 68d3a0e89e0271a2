/** The window's current location. */
export interface NavigationPlace {
  /** The active tab. Undefined in windows without tabs. */
  tabId?: string | undefined
  pathname: string
  searchParams: URLSearchParams
  /** Includes the "#", or is empty. */
  hash: string
}

/** Identifies the page at an address. Changing a filter stays on the page, but each view of the settings is one. */
export const pageKey = (pathname: string, search: string): string =>
  pathname.endsWith('/settings') ? `${pathname}?${search}` : pathname

/** Navigation functions. Check the optional ones before calling them. */
export interface NavigationActions {
  push: (path: string) => void
  replace: (path: string) => void
  back: () => void
  forward?: () => void
  canGoBack?: () => boolean
  /** Opens a path in a new application tab. Undefined in windows without tabs. */
  openInNewTab?: (path: string, title?: string, options?: { activate?: boolean }) => void
  /** Navigates a tab in the background, if its address still has the given `pageKey`. */
  navigateTab?: (tabId: string, page: string, path: string, options?: { replace?: boolean }) => void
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
 * The actions that components get. Inside a page and in dialogs they belong to the open page. If a request finishes
 * after the user has opened another tab, `push` and `replace` only navigate the page's own tab, in the background. If
 * the page is no longer open there either, they do nothing. Clicks and keys always navigate.
 */
export interface PageActions extends NavigationActions {
  /**
   * `otherwise` tells the result if the page has been left meanwhile. It is shown as a toast with a button that opens
   * the path.
   */
  push: (path: string, otherwise?: string) => void
  replace: (path: string, otherwise?: string) => void
  /** Whether the user still sees the page. If not, a failure that is shown in the page also needs a toast. */
  isPageOpen: () => boolean
}

/** Navigation for screens. Each kind of window provides its own implementation. */
export interface NavigationAdapter extends NavigationActions, NavigationPlace {}
