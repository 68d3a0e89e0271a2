import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { IssueWindow } from '../issue-window/issue-window.tsx'
import { DesktopAuthRecoveryPage } from '../sign-in/auth-recovery-page.tsx'
import type { WindowContentProps } from './app-content.tsx'
import { LazyLoginPage } from './lazy-login-page.ts'
import { WindowLoading } from './window-loading.tsx'

/** The content of a window that shows a single issue. */
export function IssueWindowContent(props: WindowContentProps) {
  const { status, isLoading, user } = useAuthStore((state) => state)
  const context = window.desktopAPI?.windowContext
  if (context?.kind !== 'issue') return null
  if (status === 'recovering') return <DesktopAuthRecoveryPage />
  if (isLoading) return <WindowLoading />
  if (user) return <IssueWindow context={context} />
  return <LazyLoginPage {...props} />
}
