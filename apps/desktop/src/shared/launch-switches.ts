import type { DesktopWindowContext, MainWindowContext } from '@quorvel/core/desktop/bridge.ts'
import { issueWindowSwitch, parseIssueWindowRequest } from './issue-window.ts'
import { parseWorkspaceSlug, workspaceWindowSwitch } from './workspace-window.ts'

export const localeSwitch = '--quorvel-locale='

const valueOf = (name: string, switches: readonly string[]) =>
  switches.find((text) => text.startsWith(name))?.slice(name.length)

/** Returns what this window shows, from the command-line switches that the main process passed to its page. */
export function readDesktopWindowContext(switches: readonly string[]): DesktopWindowContext {
  const workspaceSlug = parseWorkspaceSlug(valueOf(workspaceWindowSwitch, switches))
  const main: MainWindowContext = { kind: 'main', ...(workspaceSlug && { workspaceSlug }) }
  const issue = valueOf(issueWindowSwitch, switches)
  if (issue === undefined) return main
  try {
    return parseIssueWindowRequest(JSON.parse(decodeURIComponent(issue))) ?? main
  } catch {
    return main
  }
}

export function readSystemLocale(switches: readonly string[]): string {
  return valueOf(localeSwitch, switches)?.split('=')[0] ?? 'en'
}
