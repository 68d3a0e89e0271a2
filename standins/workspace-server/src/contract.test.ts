/*
 * Sends each line of the contract tables through the real client to a running server and compares
 * the answer with what the line expects. The lines of a table share a server, a list of warnings
 * and the answers kept under a name, so they depend on running in the order of the table. What
 * they need besides, such as a workspace, two issues and an agent, is gathered once in `at`. A
 * separate test compares the tables with the methods of the client.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { ApiClient } from '@quorvel/core/api/client.ts'
import { endpointFamilies } from '@quorvel/core/api/endpoints.ts'
import type { Http } from '@quorvel/core/api/http.ts'
import { setSchemaLogger } from '@quorvel/core/api/parse.ts'
import { noopLogger } from '@quorvel/core/logger.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { agents } from './contract/agents.ts'
import { autopilots } from './contract/autopilots.ts'
import { catalog } from './contract/catalog.ts'
import { chat } from './contract/chat.ts'
import { comments } from './contract/comments.ts'
import { docs } from './contract/docs.ts'
import { files } from './contract/files.ts'
import { inboxAndSearch } from './contract/inbox-and-search.ts'
import { issues } from './contract/issues.ts'
import type { At, Line } from './contract/line.ts'
import { members } from './contract/members.ts'
import { outside } from './contract/outside.ts'
import { projects } from './contract/projects.ts'
import { runs } from './contract/runs.ts'
import { runtimes } from './contract/runtimes.ts'
import { services } from './contract/services.ts'
import { session } from './contract/session.ts'
import { skills } from './contract/skills.ts'
import { wakeups } from './contract/wakeups.ts'
import { workflows } from './contract/workflows.ts'
import { workspaces } from './contract/workspaces.ts'
import { memberships, users } from './engine/people.ts'
import { startSession } from './engine/tokens.ts'
import { insert } from './engine/write.ts'
import { startServer, type WorkspaceServer } from './server.ts'

/**
 * Tests the real client against this server. The tables have a line for each method, and each table gets a server
 * of its own. A line fails if the response lacks the expected fields, or if the client logs a warning about it.
 * The client does that before it replaces an invalid response by an empty one.
 */
const families: Record<string, Line[]> = {
  agents,
  autopilots,
  catalog,
  chat,
  comments,
  docs,
  files,
  inboxAndSearch,
  issues,
  members,
  outside,
  projects,
  runs,
  runtimes,
  services,
  session,
  skills,
  wakeups,
  workflows,
  workspaces,
}

// The families get an empty object instead of a working Http. That is enough, as only the names of
// their methods are read and none is called. A new client method fails here until a table has a
// line for it.
it('has a line for every method of the client', () => {
  const known = Object.values(families)
    .flat()
    .map(({ method }) => method)
  const all = (endpointFamilies as readonly ((http: Http) => object)[]).flatMap((family) =>
    Object.keys(family({} as Http)),
  )
  expect(all.filter((method) => !known.includes(method))).toEqual([])
})

describe.each(Object.entries(families))('%s', (_, lines) => {
  const warnings: unknown[] = []
  // An answer gets in here only after its line has passed. If that line fails, later lines that
  // ask for the name get undefined and usually fail too.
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
    // The spy silences console.log and records it at the same time. mail() returns the latest
    // output as text, so a line has to read it before something else is logged.
    const mails = vi.spyOn(console, 'log').mockReturnValue()
    const { store } = server
    at = {
      api,
      store,
      mail: () => String(mails.mock.lastCall),
      async join(name, role) {
        // The user, the membership and the session are written straight to the store, without a
        // request. The returned client carries the token of the new session, so its calls are made
        // as that user and not as the one in `at.me`.
        const user = insert({ store }, users, { name, email: `${name.toLowerCase()}@larkfield.example` })
        const place = { workspace_id: workspace!.id, owner_id: user.id, role }
        const { id } = insert({ store }, memberships, place)
        const { token } = startSession(store, user.id)
        return { api: new ApiClient(server.url, { getToken: () => token }), memberId: id }
      },
      me: await api.getMe(),
      workspace: workspace!,
      issue: issue!,
      other: other!,
      agent: await api.createAgent({ name: 'Relay' }),
      runtime: (await api.listRuntimes({ workspace_id: workspace!.id }))[0]!,
      kept: (name) => kept.get(name) as ReturnType<At['kept']>,
    }
  })

  // The logger, the current workspace and the console spy are shared beyond this table, so they
  // are reset before the next table sets its own.
  afterAll(async () => {
    setSchemaLogger(noopLogger)
    setCurrentWorkspace(null, null)
    vi.restoreAllMocks()
    await server.stop()
  })

  it.each(lines)('$method', async ({ run, holds, keep }) => {
    // The array is emptied and not replaced, because the logger set in beforeAll pushes into this
    // very one. This also drops the warnings from the setup.
    warnings.length = 0
    const answer = await run(api, at)
    expect(warnings).toEqual([])
    expect(answer).toEqual(holds)
    if (keep) kept.set(keep, answer)
  })
})
