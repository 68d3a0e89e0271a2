import type { LazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { MY_VIEW_SCOPE, WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'
import type { ReactNode } from 'react'
import { matchRoutes, type RouteObject } from 'react-router'
import { IssueViewUrlSync, ProjectViewUrlSync } from './tabs/navigation/issue-views-url-sync.tsx'
import { lazyScreen, type LoadScreen } from './routes/lazy-screen.tsx'
import { DesktopRouteErrorPage } from './routes/error-pages.tsx'
import { PageShell } from './routes/page-shell.tsx'
import { WorkspaceRouteLayout } from './routes/workspace-route-layout.tsx'

/**
 * A route whose screen loads on the first visit. No route loaders: the tab coordinator expects one router update per
 * navigation.
 */
function page(path: string, load: LoadScreen, around = (screen: ReactNode) => screen): RouteObject {
  const Screen = lazyScreen(load)
  return { path, element: around(<Screen />), handle: Screen }
}

const issueDetail: LoadScreen = () => import('@quorvel/views/issues/screens/issue-detail.tsx')
const withWorkspaceView = (screen: ReactNode) => <IssueViewUrlSync scope={WORKSPACE_SCOPE}>{screen}</IssueViewUrlSync>
const withProjectView = (screen: ReactNode) => <ProjectViewUrlSync>{screen}</ProjectViewUrlSync>
const withMyView = (screen: ReactNode) => <IssueViewUrlSync scope={MY_VIEW_SCOPE}>{screen}</IssueViewUrlSync>

/**
 * All pages that a tab can show, one line each. Tab titles are derived from the path, so a new page also needs an
 * entry in `WORKSPACE_PAGES`, and the page of one record a case in `parseTabSubject`.
 */
const workspacePages: RouteObject[] = [
  page('issues', () => import('@quorvel/views/issues/screens/issues.tsx'), withWorkspaceView),
  page('issues/:id', issueDetail),
  page('issues/:id/deliverables/:name', issueDetail),
  page('projects', () => import('@quorvel/views/projects/screens/projects.tsx')),
  page('projects/:id', () => import('@quorvel/views/projects/screens/project-detail.tsx'), withProjectView),
  page('autopilots', () => import('@quorvel/views/autopilots/screens/autopilots.tsx')),
  page('autopilots/:id', () => import('@quorvel/views/autopilots/screens/autopilot-detail.tsx')),
  page('my-issues', () => import('@quorvel/views/issues/screens/my-issues.tsx'), withMyView),
  page('runtimes', () => import('./routes/desktop-runtimes-page.tsx')),
  page('runtimes/:id', () => import('./routes/runtime-detail-page.tsx')),
  page('runtimes/:id/runtime/:runtimeId', () => import('./routes/runtime-settings-page.tsx')),
  page('docs', () => import('@quorvel/views/docs/screens/docs-home.tsx')),
  page('docs/folders/:id', () => import('@quorvel/views/docs/screens/doc-folder.tsx')),
  page('docs/:id', () => import('@quorvel/views/docs/screens/doc.tsx')),
  page('docs/:id/history', () => import('@quorvel/views/docs/screens/doc-history.tsx')),
  page('skills', () => import('@quorvel/views/skills/screens/skills.tsx')),
  page('skills/:id', () => import('@quorvel/views/skills/screens/skill-detail.tsx')),
  page('apps', () => import('@quorvel/views/apps/screens/apps.tsx')),
  page('apps/:slug', () => import('@quorvel/views/apps/screens/app-detail.tsx')),
  page('agents', () => import('./routes/desktop-agents-page.tsx')),
  page('agents/new', () => import('./routes/desktop-choose-runtime-page.tsx')),
  page('agents/new/done/:agentId', () => import('@quorvel/views/agents/screens/agent-created.tsx')),
  page('agents/new/manual', () => import('@quorvel/views/agents/screens/manual-create-agent.tsx')),
  page('agents/new/ai/:sessionId', () => import('@quorvel/views/agents/screens/ai-builder-session.tsx')),
  page('agents/:id', () => import('@quorvel/views/agents/screens/agent-detail.tsx')),
  page('members/:id', () => import('@quorvel/views/members/screens/member-detail.tsx')),
  page('squads', () => import('@quorvel/views/squads/screens/squads.tsx')),
  page('views', () => import('@quorvel/views/issues/screens/views.tsx')),
  page('squads/:id', () => import('@quorvel/views/squads/screens/squad-detail.tsx')),
  page('inbox', () => import('@quorvel/views/inbox/screens/inbox.tsx')),
  page('chat', () => import('@quorvel/views/chat/screens/chat.tsx')),
  page('attachments/:id/preview', () => import('@quorvel/views/attachments/screens/attachment-preview.tsx')),
  page('usage', () => import('@quorvel/views/usage/screens/usage.tsx')),
  page('settings', () => import('./routes/desktop-settings-route.tsx')),
]

/** The window's routes. "/" and the workspace root render nothing: the router is only there while no tab is open. */
export const appRoutes: RouteObject[] = [
  {
    path: '/',
    element: <PageShell />,
    errorElement: <DesktopRouteErrorPage />,
    children: [
      { index: true, element: null },
      {
        path: ':workspaceSlug',
        element: <WorkspaceRouteLayout />,
        children: [{ index: true, element: null }, ...workspacePages],
      },
    ],
  },
]

/** Preloads the code of the screen at a path. Returns `undefined` if it is already loaded. */
export const loadScreenAt = (path: string): Promise<void> | undefined =>
  loadScreenOf(matchRoutes(appRoutes, path) ?? [])

/** Preloads the code of the screen in a list of matched routes. Returns `undefined` if it is already loaded. */
export const loadScreenOf = (matches: { route: { handle?: unknown } }[]): Promise<void> | undefined =>
  (matches.at(-1)?.route.handle as LazyComponent | undefined)?.preload()
