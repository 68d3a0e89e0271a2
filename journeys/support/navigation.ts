import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import type { Page } from 'playwright'
import type { Application } from './application.ts'

// The preload bridge, declared for the callbacks of `page.evaluate()`. They run in the page, and only there it exists.
declare const desktopAPI: DesktopAPI

/**
 * The button with the account menu. Once it is visible, if only behind a dialog, somebody is signed in and the window reacts
 * to shortcuts and links.
 */
export const accountButton = (page: Page) =>
  page.getByRole('button', { name: 'Account', exact: true, includeHidden: true })

/** Follows a link within the application, by default in the active tab. */
export async function goTo(
  page: Page,
  path: string,
  disposition: 'push' | 'foreground-tab' | 'background-tab' = 'push',
): Promise<void> {
  await accountButton(page).waitFor()
  await page.evaluate((detail) => void dispatchEvent(new CustomEvent('quorvel:navigate', { detail })), {
    path,
    disposition,
  })
}

/** Opens another workspace in its own window, and returns the page of that window. */
export const openWorkspaceWindow = (application: Application, page: Page, slug: string): Promise<Page> =>
  application.nextWindow(() => page.evaluate((wanted) => desktopAPI.openWorkspaceWindow(wanted), slug))

/** Opens an issue in its own window, and returns the page of that window. */
export const openIssueWindow = (application: Application, page: Page, identifier: string): Promise<Page> =>
  application.nextWindow(() =>
    page.evaluate((path) => desktopAPI.openIssueWindow({ path, title: '' }), `/larkfield/issues/${identifier}`),
  )
