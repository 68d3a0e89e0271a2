import { afterAll, beforeAll, expect, it } from 'vitest'
import { ApiClient } from '@quorvel/core/api/client.ts'
import type { Endpoints } from '@quorvel/core/api/endpoints.ts'
import { setSchemaLogger } from '@quorvel/core/api/parse.ts'
import { noopLogger } from '@quorvel/core/logger.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { startServer, type WorkspaceServer } from './server.ts'

/**
 * The real client against this server: every method whose endpoint is built here has a line. A call fails when its answer
 * does not hold what the line says, or when the client had to warn about it, which it also does before it uses a fallback.
 */

/** What the lines below can name. `kept` holds the answers of earlier lines. */
interface At {
  me: User
  workspace: Workspace
  issue: Issue
  other: Issue
  kept: Record<string, { id: string; token?: string; revision?: number }>
}

interface Line {
  method: string
  run: (api: ApiClient, at: At) => unknown
  holds: unknown
  keep: string | undefined
}

type Arguments<Method> = Method extends (...args: infer Args) => unknown ? Args : never

/** Calls a method, says what its answer must hold, and may keep the answer for later lines. */
const line = <Name extends keyof Endpoints>(
  method: Name,
  args: (at: At) => Arguments<Endpoints[Name]>,
  holds?: unknown,
  keep?: string,
): Line => ({
  method,
  run: (api, at) => (api[method] as (...all: unknown[]) => unknown)(...args(at)),
  holds,
  keep,
})

const has = (fields: object): unknown => expect.objectContaining(fields)
const includes = (fields: object): unknown => expect.arrayContaining([has(fields)])
const anyText: unknown = expect.any(String)
const anyNumber: unknown = expect.any(Number)

const query: IssueTableQuery = {
  scope: { kind: 'workspace' },
  filters: { include_sub_issues: true },
  sort: { field: 'title', direction: 'asc' },
}
const page = { limit: 50, cursor: null }

const lines: Line[] = [
  line('getConfig', () => [], has({ issue_create_properties_supported: true })),
  line('getMe', () => [], has({ id: anyText, email: anyText })),
  line('refreshSession', () => [], has({ renewed: false, check_again_in_seconds: anyNumber })),
  line('issueCliToken', () => [], has({ token: anyText })),

  line('updateMe', () => [{ language: 'fr' }], has({ language: 'fr' })),
  line('updatePassword', () => [{ new_password: 'a long enough word' }], has({ has_password: true })),
  line(
    'passwordLogin',
    ({ me }) => [me.email, 'a long enough word'],
    has({ token: anyText, user: has({ name: anyText }) }),
  ),
  line(
    'markOnboardingComplete',
    ({ workspace }) => [{ completion_path: 'full', workspace_id: workspace.id }],
    has({ id: anyText }),
  ),
  line('markWhatsNewSeen', () => ['1.2.0'], has({ whats_new_seen_version: '1.2.0' })),
  line('upsertClientUsage', () => [{ install_id: 'i', runtime: { probe_result: 'error' } }]),
  line('createFeedback', () => [{ message: 'It is quick.' }]),
  line('createPersonalAccessToken', () => [{ name: 'Script' }], has({ token: anyText }), 'token'),
  line('listPersonalAccessTokens', () => [], includes({ name: 'Script', token_prefix: anyText })),
  line('revokePersonalAccessToken', ({ kept }) => [kept['token']!.id]),

  line('listWorkspaces', () => [], includes({ slug: anyText, issue_prefix: anyText })),
  line(
    'createWorkspace',
    () => [{ name: 'Second', slug: 'second', issue_prefix: 'SEC' }],
    has({ slug: 'second' }),
    'second',
  ),
  line('updateWorkspace', ({ workspace }) => [workspace.id, { issue_prefix: 'NEW' }], has({ issue_prefix: 'NEW' })),
  line('setWorkspacePinned', ({ workspace }) => [workspace.id, true], has({ pinned_at: anyText })),
  line('setWorkspacePinned', ({ workspace }) => [workspace.id, false], has({ pinned_at: null })),
  line('listMembers', ({ workspace }) => [workspace.id], includes({ role: 'owner', user_id: anyText })),

  line('createAgent', () => [{ name: 'Scout' }], has({ id: anyText, name: 'Scout' }), 'agent'),
  line(
    'listAgents',
    ({ workspace }) => [{ workspace_id: workspace.id, include_archived: true }],
    includes({ name: 'Scout' }),
  ),
  line('getAgent', ({ kept }) => [kept['agent']!.id], has({ name: 'Scout' })),
  line(
    'updateAgent',
    ({ kept }) => [kept['agent']!.id, { description: 'Looks ahead' }],
    has({ description: 'Looks ahead' }),
  ),
  line(
    'updateAgentEnv',
    ({ kept }) => [kept['agent']!.id, { custom_env: { REGION: 'north' } }],
    has({ custom_env: { REGION: 'north' } }),
  ),
  line('getAgentEnv', ({ kept }) => [kept['agent']!.id], has({ custom_env: { REGION: 'north' } })),
  line('createSquad', ({ kept }) => [{ name: 'Crew', leader_id: kept['agent']!.id }], has({ name: 'Crew' }), 'squad'),
  line('addSquadMember', ({ kept, me }) => [kept['squad']!.id, { member_type: 'member', member_id: me.id }]),
  line('listSquads', () => [], includes({ name: 'Crew', member_count: 2 })),
  line('removeSquadMember', ({ kept, me }) => [kept['squad']!.id, me.id]),
  line('getSquad', ({ kept }) => [kept['squad']!.id], has({ member_count: 1 })),
  line('updateSquad', ({ kept }) => [kept['squad']!.id, { description: 'Ahead' }], has({ description: 'Ahead' })),
  line('deleteSquad', ({ kept }) => [kept['squad']!.id]),
  line('archiveAgent', ({ kept }) => [kept['agent']!.id]),
  line('restoreAgent', ({ kept }) => [kept['agent']!.id]),

  line(
    'listIssues',
    () => [{ limit: 50, sort_by: 'title' }],
    has({ issues: includes({ identifier: anyText }), total: 2 }),
  ),
  line('listIssues', () => [{ ids: [] }], has({ issues: [], total: 0 })),
  line('listIssues', ({ me }) => [{ created_by_user_id: me.id }], has({ created_by_user_id: anyText, total: 2 })),
  line('getIssue', ({ issue }) => [issue.id], has({ reactions: [], blocked_by: [] })),
  line(
    'createIssue',
    ({ issue }) => [{ title: 'A part of it', parent_issue_id: issue.id }],
    has({ title: 'A part of it', properties: {} }),
    'child',
  ),
  line(
    'updateIssue',
    ({ issue }) => [issue.id, { priority: 'low', title_base: issue.title }],
    has({ priority: 'low', revision: anyNumber }),
  ),
  line(
    'moveIssue',
    ({ issue, other }) => [issue.id, { status: 'todo', before_id: other.id, after_id: null }],
    has({ status: 'todo' }),
  ),
  line(
    'batchUpdateIssues',
    ({ issue, other }) => [[issue.id, other.id], { priority: 'high' }],
    has({ updated: 2, results: includes({ outcome: 'updated' }) }),
  ),
  line('listChildrenByParents', ({ issue }) => [[issue.id]], has({ issues: includes({ title: 'A part of it' }) })),
  line('listIssueChildren', ({ issue }) => [issue.id], includes({ title: 'A part of it' })),
  line('getChildIssueProgress', () => [], has({ progress: includes({ done: 0, total: 1 }) })),
  line(
    'listIssueTableRows',
    () => [{ query, group: { kind: 'none' }, group_key: null, hierarchy: { enabled: false }, parent_id: null, page }],
    has({ total: 3, next_cursor: null, query_fingerprint: anyText }),
  ),
  line(
    'listIssueTableGroups',
    () => [{ query, group: { kind: 'status' }, page }],
    has({ groups: includes({ key: 'status:todo' }), total: 3 }),
  ),
  line(
    'listIssueTableFacets',
    () => [{ query, facets: [{ kind: 'priority' }], include_total: true }],
    has({ total: 3, facets: includes({ kind: 'priority' }) }),
  ),
  line('listIssueDuplicates', ({ issue }) => [issue.id], has({ duplicates: [], duplicate_of: null })),
  line('subscribeToIssue', ({ issue }) => [issue.id]),
  line('listSubscribedIssueIds', () => [], expect.arrayContaining([anyText])),
  line('listIssueSubscribers', ({ issue }) => [issue.id], includes({ user_type: 'member', user_id: anyText })),
  line('unsubscribeFromIssue', ({ issue }) => [issue.id]),
  line('unsubscribeFromIssueSubtree', ({ issue }) => [issue.id]),
  line('addIssueReaction', ({ issue }) => [issue.id, '🚀'], has({ emoji: '🚀', issue_revision: anyNumber })),
  line('removeIssueReaction', ({ issue }) => [issue.id, '🚀']),

  line(
    'createLabel',
    () => [{ name: 'Ferry', color: '#3366cc', resource_type: 'issue' }],
    has({ name: 'Ferry' }),
    'label',
  ),
  line('listLabels', () => ['issue'], includes({ name: 'Ferry' })),
  line('attachLabel', ({ issue, kept }) => [issue.id, kept['label']!.id], has({ issue_revision: anyNumber })),
  line('listIssueLabels', ({ issue }) => [issue.id], has({ labels: includes({ name: 'Ferry' }) })),
  line('detachLabel', ({ issue, kept }) => [issue.id, kept['label']!.id], has({ labels: [] })),
  line('deleteLabel', ({ kept }) => [kept['label']!.id]),
  line('listIssueStatuses', () => [], has({ statuses: includes({ key: 'todo', category: 'unstarted' }) })),
  line('createProject', () => [{ title: 'North' }], has({ title: 'North' }), 'project'),
  line('listProjects', () => [], includes({ title: 'North' })),

  line('batchDeleteIssues', ({ kept }) => [[kept['child']!.id]], has({ deleted: 1 })),
  line('deleteIssue', ({ other }) => [other.id]),
  line('deleteWorkspace', ({ kept }) => [kept['second']!.id]),
]

let server: WorkspaceServer
let api: ApiClient
let at: At
const warnings: unknown[] = []

beforeAll(async () => {
  server = await startServer({ variant: 'small' })
  api = new ApiClient(server.url, { getToken: () => server.token, identity: { platform: 'desktop', version: '1.0.0' } })
  const [workspace] = await api.listWorkspaces()
  setCurrentWorkspace(workspace!.slug, workspace!.id)
  const { issues } = await api.listIssues({})
  at = { me: await api.getMe(), workspace: workspace!, issue: issues[0]!, other: issues[1]!, kept: {} }
  setSchemaLogger({ ...noopLogger, warn: (...warning) => void warnings.push(warning) })
})

afterAll(async () => {
  setSchemaLogger(noopLogger)
  setCurrentWorkspace(null, null)
  await server.stop()
})

it.each(lines)('$method', async ({ run, holds, keep }) => {
  warnings.length = 0
  const answer = await run(api, at)
  expect(warnings).toEqual([])
  expect(answer).toEqual(holds)
  if (keep) at.kept[keep] = answer as At['kept'][string]
})
