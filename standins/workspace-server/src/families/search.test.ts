/*
 * Compares the search of a running demo server with a local engine that is filled from the same
 * workspace. The tests share one server, one client and one slug, which are set before the first
 * test, so records made in one test are still there in the next. The first test pages through a
 * snapshot, feeds the engine and puts the same queries to both sides. The others check what a
 * duplicate shows, and what the change feed returns from a manifest cursor.
 */
import { ApiClient } from '@quorvel/core/api/client.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { SearchIndexEngine } from '@quorvel/core/search/engine/search-index-engine.ts'
import type { IndexedComment, IndexedIssue, IndexedProject } from '@quorvel/core/search/engine/search-records.ts'
import { toSearchIssueResult, toSearchProjectResult } from '@quorvel/core/search/engine/search-result-rows.ts'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'

let server: WorkspaceServer
let me: ApiClient
let slug: string

// The workspace identity can be set only once the list has returned a slug and an id. The search
// and create calls below name no workspace, while the index calls pass the slug themselves.
beforeAll(async () => {
  server = await startServer({ variant: 'demo' })
  me = new ApiClient(server.url, { getToken: () => server.token })
  const [workspace] = await me.listWorkspaces()
  slug = workspace!.slug
  setCurrentWorkspace(slug, workspace!.id)
})
afterAll(async () => {
  setCurrentWorkspace(null, null)
  await server.stop()
})

const byId = <Row extends { id: string }>(rows: readonly Row[]) => new Map(rows.map((row) => [row.id, row]))

/** Builds a local copy of the workspace, as the client does. */
async function copyWorkspace() {
  const engine = new SearchIndexEngine()
  const issues: IndexedIssue[] = []
  const comments: IndexedComment[] = []
  const projects: IndexedProject[] = []
  // The first page starts after number 0. Each page returns the number to continue from, and the
  // loop ends with the page that says it is done.
  let [afterNumber, isDone] = [0, false]
  while (!isDone) {
    const page = await me.getSearchIndexSnapshot({ workspaceSlug: slug, afterNumber, limit: 200 })
    issues.push(...(page.issues as unknown as IndexedIssue[]))
    comments.push(...(page.comments as unknown as IndexedComment[]))
    projects.push(...(page.projects as unknown as IndexedProject[]))
    ;[afterNumber, isDone] = [page.next_after_number, page.done]
  }
  for (const issue of issues) engine.upsertIssue(issue)
  for (const comment of comments) engine.upsertComment(comment)
  for (const project of projects) engine.upsertProject(project)
  // A hit carries ids, but a result row needs the whole record, so the records are kept by id
  // beside the engine.
  const [issuesById, commentsById, projectsById] = [byId(issues), byId(comments), byId(projects)]
  return {
    engine,
    texts: [issues, projects].flat().flatMap(({ title, description }) => [title, description ?? '']),
    comments: comments.map(({ content }) => content),
    findIssues: (params: { q: string; include_closed: boolean; limit: number; offset: number }) =>
      engine
        .searchIssues(params)
        .map((hit) =>
          toSearchIssueResult(issuesById.get(hit.id)!, hit, params.q, commentsById.get(hit.snippetCommentId ?? '')),
        ),
    findProjects: (params: { q: string; include_closed: boolean; include_archived: boolean }) =>
      engine.searchProjects(params).map((hit) => toSearchProjectResult(projectsById.get(hit.id)!, hit, params.q)),
  }
}

/** Returns a seeded random number generator. */
function numbersFrom(seed: number) {
  // The seed must not be 0, because the state would then stay 0. With seed 7 the first state is 7
  // * 48271 = 337897, so a first call with 10 returns 7. The products stay below 2^53 and are
  // therefore exact.
  let state = seed
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}

it('finds the same rows, in the same order and with the same excerpts, as a copy of the workspace', async () => {
  const copy = await copyWorkspace()
  const next = numbersFrom(7)
  // Texts of at least four characters keep the argument of next in piece at 2 or more. With a
  // length of 4, the piece starts at 0 or 1.
  const texts = [...copy.texts, ...copy.comments].filter((text) => text.length > 3)
  const piece = () => {
    const text = texts[next(texts.length)]!
    const from = next(text.length - 2)
    // The cut is 2 to 13 characters long, or shorter at the end of the text. Trimming can leave
    // nothing, and such queries are filtered out below.
    return text.slice(from, from + 2 + next(12)).trim()
  }
  const word = () => texts[next(texts.length)]!.split(/\s+/).find((part) => part.length > 1) ?? 'sync'
  // The fixed queries cover plain numbers, identifiers, signs that LIKE treats specially, and
  // capitals outside ASCII. The rest come from the workspace's own texts, and the fixed seed
  // repeats them as long as the data is the same.
  const queries = [
    '12',
    'LRK-482',
    'xyz-482',
    '0',
    'a_b',
    '%',
    'SYNC edits',
    'ЭКСПОРТ',
    '取引先',
    ...Array.from({ length: 120 }, piece),
    ...Array.from({ length: 80 }, () => `${word()} ${word()}`),
    ...Array.from({ length: 20 }, () => `${word()} ${piece()} ${word()}`.toUpperCase()),
    ...copy.texts.filter((_text, index) => index % 40 === 0),
  ].filter((q) => q.trim() !== '' && q.length < 300)

  let found = 0
  for (const [index, q] of queries.entries()) {
    // The different divisors mix the options. Index 10 includes closed issues and skips three
    // rows, then leaves out closed projects but includes archived ones.
    const issueParams = { q, include_closed: index % 3 > 0, limit: 20, offset: index % 5 === 0 ? 3 : 0 }
    const { issues } = await me.searchIssues(issueParams)
    expect(copy.findIssues(issueParams), `issues for "${q}"`).toEqual(issues)
    const projectParams = { q, include_closed: index % 2 > 0, include_archived: index % 4 > 1 }
    const { projects } = await me.searchProjects(projectParams)
    expect(copy.findProjects(projectParams), `projects for "${q}"`).toEqual(projects)
    found += issues.length + projects.length
  }
  // Two empty answers are equal as well, so the comparison proves something only if rows were
  // found: on average more than one for each query.
  expect(found).toBeGreaterThan(queries.length)
  const { text_bytes: bytes } = await me.getSearchIndexManifest({ workspaceSlug: slug })
  // The server's figure includes texts that this user can't see.
  expect(bytes).toBeGreaterThanOrEqual(copy.engine.textBytes)
})

it('names the original of a duplicate, because a duplicate must not be chosen as an original', async () => {
  const { issues } = await me.searchIssues({ q: 'LRK-431', include_closed: true })
  expect(issues[0]).toMatchObject({ identifier: 'LRK-431', duplicate_of: { identifier: 'LRK-482' } })
})

it('tells a copy what has changed and what is gone, and refuses one from other data', async () => {
  // The cursor is taken before anything is created, so the changes after it are exactly the two
  // new records.
  const { cursor } = await me.getSearchIndexManifest({ workspaceSlug: slug })
  const changesSince = (from: string) => me.getSearchIndexChanges({ workspaceSlug: slug, cursor: from })
  const project = await me.createProject({ title: 'Short-lived' })
  const issue = await me.createIssue({ title: 'Kept' })
  const added = await changesSince(cursor)
  expect(added.issues).toMatchObject([{ id: issue.id, title: 'Kept', identifier: issue.identifier }])
  expect(added.projects).toMatchObject([{ id: project.id }])
  await me.deleteProject(project.id)
  expect((await changesSince(added.cursor)).deleted.projects).toEqual([project.id])

  // A cursor is a database part and a position, joined by a hyphen. Changing either part to one
  // that this database did not give out must end in 410.
  const [database, position] = cursor.split('-')
  await expect(changesSince(`1-${position}`)).rejects.toMatchObject({ status: 410 })
  // The server was restored from a backup.
  await expect(changesSince(`${database}-${Number(position) + 1000}`)).rejects.toMatchObject({ status: 410 })
})

it("removes a private project's issues from the copy of somebody who has left the project", async () => {
  const project = await me.createProject({ title: 'Salaries', visibility: 'private' })
  const issue = await me.createIssue({ title: 'Raise', project_id: project.id })
  // The cursor is taken while the user is still a member. Nothing is deleted afterwards, yet both
  // records must be reported as deleted, because the user can no longer see them.
  const { cursor } = await me.getSearchIndexManifest({ workspaceSlug: slug })
  await me.removeProjectMember(project.id, (await me.getMe()).id)
  const { deleted } = await me.getSearchIndexChanges({ workspaceSlug: slug, cursor })
  expect(deleted).toMatchObject({ issues: [issue.id], projects: [project.id] })
})
