import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { ApiClient } from '@quorvel/core/api/client.ts'
import { setSchemaLogger } from '@quorvel/core/api/parse.ts'
import { noopLogger } from '@quorvel/core/logger.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { agents } from './contract/agents.ts'
import { autopilots } from './contract/autopilots.ts'
import { catalog } from './contract/catalog.ts'
import { chat } from './contract/chat.ts'
import { comments } from './contract/comments.ts'
import { docs } from './contract/docs.ts'
import { inboxAndSearch } from './contract/inbox-and-search.ts'
import { issues } from './contract/issues.ts'
import type { At, Line } from './contract/line.ts'
import { runtimes } from './contract/runtimes.ts'
import { services } from './contract/services.ts'
import { session } from './contract/session.ts'
import { skills } from './contract/skills.ts'
import { wakeups } from './contract/wakeups.ts'
import { workspaces } from './contract/workspaces.ts'
import { startServer, type WorkspaceServer } from './server.ts'

/**
 * The real client against this server. Each method whose endpoint is built here has a line in its family's table, and each
 * table a server of its own. A line fails when the answer lacks what it names, or when the client warned about the answer,
 * which it does before it falls back to an empty one.
 */
const families: Record<string, Line[]> = {
  agents,
  autopilots,
  catalog,
  chat,
  comments,
  docs,
  inboxAndSearch,
  issues,
  runtimes,
  services,
  session,
  skills,
  wakeups,
  workspaces,
}

describe.each(Object.entries(families))('%s', (_, lines) => {
  const warnings: unknown[] = []
  const kept = new Map<string, unknown>()
  let server: WorkspaceServer
  let api: ApiClient
  let at: At

  beforeAll(async () => {
    setSchemaLogger({ ...noopLogger, warn: (...warning) => void warnings.push(warning) })
    server = await startServer({ variant: 'small' })
    api = new ApiClient(server.url, { getToken: () => server.token })
    const [workspace] = await api.listWorkspaces()
    setCurrentWorkspace(workspace!.slug, workspace!.id)
    const [issue, other] = (await api.listIssues({})).issues
    at = {
      me: await api.getMe(),
      workspace: workspace!,
      issue: issue!,
      other: other!,
      agent: await api.createAgent({ name: 'Relay' }),
      runtime: (await api.listRuntimes({ workspace_id: workspace!.id }))[0]!,
      kept: (name) => kept.get(name) as ReturnType<At['kept']>,
    }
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
    if (keep) kept.set(keep, answer)
  })
})
