import { issueStatusKeys } from '@quorvel/core/issue-statuses/keys.ts'
import { issueWorkflowKeys } from '@quorvel/core/issue-workflows/keys.ts'
import { labelKeys } from '@quorvel/core/labels/keys.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import { propertyKeys } from '@quorvel/core/properties/keys.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import type { QueryClient } from '@tanstack/react-query'
import { signInAs } from '../../testing/sign-in-as.ts'
import { testCache } from '../../testing/test-cache.ts'
import { FIXTURE_WORKSPACE, type FixtureWorkspace } from './fixture-workspace.ts'

/** A query cache with the workspace's members, statuses, projects, labels and properties already loaded. */
export function fixtureCache(workspace: FixtureWorkspace): QueryClient {
  setCurrentWorkspace(FIXTURE_WORKSPACE, FIXTURE_WORKSPACE)
  const [mira] = workspace.members
  signInAs(mira!.user_id)
  const client = testCache()
  const { statuses, projects, labels, properties, workflows } = workspace
  const ws = FIXTURE_WORKSPACE
  for (const kind of ['agents', 'members', 'squads'] as const)
    client.setQueryData(workspaceKeys[kind](ws), workspace[kind])
  client.setQueryData(issueStatusKeys.list(ws), { statuses, total: statuses.length })
  client.setQueryData(issueWorkflowKeys.list(ws), { workflows })
  client.setQueryData(projectKeys.list(ws), { projects, total: projects.length })
  client.setQueryData(labelKeys.list(ws), { labels, total: labels.length })
  client.setQueryData(propertyKeys.list(ws), { properties })
  return client
}
