import { bucketDiagnosticPath } from '@quorvel/core/diagnostics/diagnostic-route.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { usePageQuestion } from '@quorvel/ui/hooks/use-discard-question.tsx'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import type { NavigationAdapter } from '@quorvel/views/navigation/navigation-adapter.ts'
import { listenForShortcuts } from '@quorvel/views/frame/global-shortcuts/listen-for-shortcuts.ts'
import { NavigationProvider, PageNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useCallback, useEffect, useMemo, useState, type ReactNode } from 'react'
import { createPath, useLocation, useNavigate } from 'react-router'
import { parseIssueWindowPath } from '../../shared/issue-window.ts'
import { useContentLinkHandler } from '../bridges/internal-links.ts'
import { reportRoute } from '../diagnostics/route-reporter.ts'
import { startingRuntimeConfig } from '../root/use-runtime-config.ts'
import { isWithinPage } from '../tabs/store/tab-url-identity.ts'
import { openInBrowser } from './open-in-browser.ts'

/** Opens issues inside this window and all other pages in the browser. */
export function IssueWindowNavigationProvider({ children }: { children: ReactNode }) {
  const { t } = useT('layout')
  const defaultTitle = t(($) => $.tab.issue)
  const navigate = useNavigate()
  const location = useLocation()
  const [config] = useState(startingRuntimeConfig)
  const { pathname, search, hash } = location
  const { attach, question } = usePageQuestion()
  const goBack = useCallback(() => {
    const go = () => void navigate(-1)
    if (!askBeforeDiscarding(go)) go()
  }, [navigate])

  const adapter = useMemo<NavigationAdapter>(() => {
    const goTo = (path: string, replace: boolean) => {
      const issue = parseIssueWindowPath(path)
      const go = () => void (issue && navigate(issue.path, { replace }))
      if (!issue) openInBrowser(path, config)
      else if (replace || isWithinPage(pathname + search, issue.path) || !askBeforeDiscarding(go)) go()
    }
    return {
      push: (path) => goTo(path, false),
      replace: (path) => goTo(path, true),
      back: goBack,
      pathname,
      searchParams: new URLSearchParams(search),
      hash,
      openInNewTab: (path, title) =>
        void window.desktopAPI?.openIssueWindow({ path, title: title?.trim() || defaultTitle }),
      getShareableUrl: (path) => (config.ok ? config.config.appUrl + path : path),
    }
  }, [navigate, goBack, config, defaultTitle, pathname, search, hash])

  // The window has no toolbar, so the shortcut is the only way back after following a link.
  useEffect(() => listenForShortcuts(() => ({ goBack })), [goBack])
  useContentLinkHandler(({ path, disposition = 'push' }) => {
    const issue = parseIssueWindowPath(path)
    if (issue && disposition !== 'push')
      void window.desktopAPI?.openIssueWindow({ path: issue.path, title: defaultTitle })
    else adapter.push(path)
  })

  const template = bucketDiagnosticPath(createPath(location))
  useEffect(() => reportRoute({ surface: 'tab', path: template }), [template])

  return (
    <NavigationProvider value={adapter}>
      <PageNavigation pathname={pathname}>
        <div ref={attach} className="contents">
          {children}
          {question}
        </div>
      </PageNavigation>
    </NavigationProvider>
  )
}
