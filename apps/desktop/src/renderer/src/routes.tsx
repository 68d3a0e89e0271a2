import IssuesScreen from '@quorvel/views/issues/screens/issues.tsx'
import type { RouteObject } from 'react-router'

export const appRoutes: RouteObject[] = [
  { path: '/' },
  { path: ':workspaceSlug', children: [{ path: 'issues', element: <IssuesScreen /> }] },
]
