/*
 * Starts a server with the demo data and reads it back through the real API client, one test per
 * kind of record. Each entry of the table names a list call and, where there is one, the detail
 * calls for a record's id. A schema logger collects warnings in a shared array, and a test passes
 * only if its requests succeed and that array stays empty.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { ApiClient } from '@quorvel/core/api/client.ts'
import { setSchemaLogger } from '@quorvel/core/api/parse.ts'
import { noopLogger } from '@quorvel/core/logger.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { startServer, type WorkspaceServer } from '../../server.ts'

/** Reads the demonstration like the client does: every list and every record in it. */
let server: WorkspaceServer
let api: ApiClient
let workspaceId: string
const warnings: unknown[] = []

// The order counts: the client needs the address and token of the running server, and the
// workspace id must be known before any list is read.
beforeAll(async () => {
  setSchemaLogger({ ...noopLogger, warn: (...warning) => void warnings.push(warning) })
  server = await startServer({ variant: 'demo' })
  api = new ApiClient(server.url, { getToken: () => server.token })
  const [workspace] = await api.listWorkspaces()
  workspaceId = workspace!.id
  setCurrentWorkspace(workspace!.slug, workspaceId)
})
// The logger and the current workspace are set outside this test's own variables, so they are put
// back before the server stops.
afterAll(async () => {
  setSchemaLogger(noopLogger)
  setCurrentWorkspace(null, null)
  await server.stop()
})

interface Thing {
  id: string
}
/**
 * The calls are wrapped in functions because the client does not exist yet when this table is
 * built.
 */
const things: Record<string, { list: () => Promise<Thing[]>; look?: (id: string) => Promise<unknown>[] }> = {
  chats: {
    list: () => api.listChatSessions(),
    look: (id) => [api.listChatMessagesPage(id), api.getPendingChatTask(id), api.listChatSessionWakeups(id)],
  },
  documents: {
    list: async () => (await api.listDocTree()).docs,
    look: (id) => [api.getDoc(id), api.listDocVersions(id), api.getDocVersion(id, 1), api.listDocComments(id)],
  },
  autopilots: {
    list: async () => (await api.listAutopilots()).autopilots,
    look: (id) => [api.getAutopilot(id), api.listAutopilotRuns(id), api.listAutopilotDeliveries(id)],
  },
  skills: {
    list: () => api.listSkills(),
    look: (id) => [
      api.getSkill(id),
      api.listSkillVersions(id).then(([latest]) => latest && api.getSkillVersion(id, latest.version)),
    ],
  },
  agents: {
    list: () => api.listAgents({ workspace_id: workspaceId, include_archived: true }),
    look: (id) => [api.getAgent(id), api.listAgentTasksPage(id), api.listAgentMcpServers(id)],
  },
  runtimes: {
    list: () => api.listRuntimes({ workspace_id: workspaceId }),
    look: (id) => [api.getRuntimeUsage(id), api.getRuntimeUsageByAgent(id), api.getRuntimeUsageByHour(id)],
  },
  projects: {
    list: async () => (await api.listProjects({ include_archived: true })).projects,
    look: (id) => [api.getProject(id), api.getProjectProgress(id), api.listProjectActivity(id)],
  },
  issues: {
    list: async () => (await api.listIssues({ limit: 60, sort_by: 'updated_at', sort_direction: 'desc' })).issues,
    look: (id) => [
      api.getIssue(id),
      api.listIssueTimeline(id),
      api.listTasksByIssue(id),
      api.listIssueWakeups(id),
      api.listIssueSystemWakeups(id),
      api.listIssuePullRequests(id),
    ],
  },
  notifications: { list: () => api.listInbox() },
  wakeups: { list: () => api.listWakeupSummaries() },
  squads: { list: () => api.listSquads() },
}

// The tests share one array of warnings and empty it at the start, so they must run one after
// another. Running them concurrently would mix up their findings.
it.each(Object.entries(things))('shows %s without a fault', async (_, { list, look }) => {
  warnings.length = 0
  const found = await list()
  // Guards against an empty list, which would pass the loop below without checking anything.
  expect(found.length).toBeGreaterThan(1)
  // Records are read in turn, but the detail calls of one record run together. Kinds without
  // detail calls fall back to an empty list.
  for (const { id } of found) await Promise.all(look?.(id) ?? [])
  expect(warnings).toEqual([])
})
