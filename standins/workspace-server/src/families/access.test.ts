/*
 * Checks over HTTP who may see and change what, with one server and one workspace for all tests.
 * `ask` sends a request as one of the `people`, whose accounts and tokens `beforeAll` prepares.
 * The tests build on each other and must run in this order: Eve joins the workspace in the first
 * one and creates agents and squads in later ones, and Ana's token stops working in the second.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { memberships, users } from '../engine/people.ts'
import { startSession } from '../engine/tokens.ts'
import { insert } from '../engine/write.ts'
import { startServer, type WorkspaceServer } from '../server.ts'
import { skills } from '../skills/skills.ts'
import { agents } from './agents.ts'
import { createWorkspace } from './workspaces.ts'

let server: WorkspaceServer
let workspaceId: string
/**
 * By first name. The tokens are not renewed, so Ana's entry is of no use after her password reset.
 */
const people = new Map<string, { id: string; token: string }>()

/**
 * `line` is a method and a path, such as `GET /api/issues`, in which `:workspace` becomes the id
 * of the workspace. Complete addresses are used unchanged. An empty `who` sends neither a token
 * nor a workspace, like a browser that loads an image.
 */
async function ask(who: string, line: string, body?: object | FormData) {
  const [method = '', path = ''] = line.split(' ')
  const response = await fetch(path.startsWith('http') ? path : server.url + path.replace(':workspace', workspaceId), {
    method,
    headers: who ? { Authorization: `Bearer ${people.get(who)?.token}`, 'X-Workspace-Slug': 'larkfield' } : {},
    ...(body && { body: body instanceof FormData ? body : JSON.stringify(body) }),
  })
  const text = await response.text()
  // Only text that starts like a JSON object or array is parsed. An empty 204 response gives `''`,
  // and the content of a file such as `<script>` stays text.
  return { status: response.status, body: /^[[{]/.test(text) ? JSON.parse(text) : text }
}

beforeAll(async () => {
  server = await startServer()
  const { store } = server
  // Takes the first stored user as the owner of the token that the server starts with.
  people.set('mira', { id: users.list(store)[0]?.id ?? '', token: server.token })
  workspaceId = (await ask('mira', 'GET /api/workspaces')).body[0].id
  for (const name of ['ana', 'tom', 'eve']) {
    // Writes directly to the store, so that these people need neither an invitation nor a password
    // to get a session.
    const { id } = insert({ store }, users, { name, email: `${name}@larkfield.example` })
    people.set(name, { id, token: startSession(store, id).token })
    // Eve has an account but no membership, which the 403 in the first test depends on.
    if (name !== 'eve') insert({ store }, memberships, { workspace_id: workspaceId, owner_id: id, role: 'member' })
  }
})
afterAll(() => server.stop())

it('lets only the invited person accept', async () => {
  // The invitation has `EVE@` and the account `eve@`, so this also checks that upper and lower
  // case don't matter.
  const { body: invitation } = await ask('mira', 'POST /api/workspaces/:workspace/members', {
    email: 'EVE@larkfield.example',
    role: 'member',
  })
  // Expects 404 and not 403, so the response doesn't tell Ana that the invitation exists.
  expect((await ask('ana', `POST /api/invitations/${invitation.id}/accept`)).status).toBe(404)
  expect((await ask('eve', 'GET /api/issues')).status).toBe(403)
  expect((await ask('eve', 'GET /api/invitations')).body).toMatchObject([
    { id: invitation.id, workspace_name: 'Larkfield' },
  ])
  expect((await ask('eve', `POST /api/invitations/${invitation.id}/accept`)).status).toBe(204)
  // The same request got 403 before Eve accepted. From here on she is a member in the later tests
  // too.
  expect((await ask('eve', 'GET /api/issues')).status).toBe(200)
})

it('sets no password that would open workspaces of others', async () => {
  const members = (await ask('mira', 'GET /api/workspaces/:workspace/members')).body as {
    id: string
    user_id: string
  }[]
  // The route takes the id of the membership, not of the user, so it is looked up in the list of
  // members first.
  const reset = (name: string) => {
    const member = members.find(({ user_id }) => user_id === people.get(name)?.id)
    return ask('mira', `PUT /api/workspaces/:workspace/members/${member?.id}/password`, {
      new_password: 'correct horse',
    })
  }
  const { store } = server
  // Tom now belongs to two workspaces, and a password that Mira sets would open both. Ana belongs
  // only to Mira's, so her reset is allowed.
  createWorkspace({ store }, { name: 'Elsewhere', slug: 'elsewhere', issue_prefix: 'ELS' }, people.get('tom')?.id ?? '')
  expect((await reset('tom')).status).toBe(403)
  expect((await reset('ana')).status).toBe(204)
  // The password reset has ended Ana's old sessions.
  expect((await ask('ana', 'GET /api/me')).status).toBe(401)
})

it('shows a file to whoever sees its issue, and to whoever has its signed address', async () => {
  const { body: project } = await ask('mira', 'POST /api/projects', { title: 'Secret', visibility: 'private' })
  // The issue belongs to a private project, which Tom can't see although he is a member of the
  // workspace.
  const { body: issue } = await ask('mira', 'POST /api/issues', { title: 'Plans', project_id: project.id })
  const form = new FormData()
  form.append('file', new File(['<script>'], 'plan.html', { type: 'text/html' }))
  form.append('issue_id', issue.id)
  const { body: file } = await ask('mira', 'POST /api/upload-file', form)
  expect((await ask('mira', `GET ${file.url}`)).body).toBe('<script>')
  expect((await ask('tom', `GET ${file.url}`)).status).toBe(404)
  const chat = new FormData()
  chat.append('file', new File(['Between us'], 'note.txt'))
  // The test creates no chat session `c`. Mira can read the note because she uploaded it, and Tom
  // can't.
  chat.append('chat_session_id', 'c')
  const { body: note } = await ask('mira', 'POST /api/upload-file', chat)
  expect((await ask('mira', `GET ${note.url}`)).body).toBe('Between us')
  expect((await ask('tom', `GET ${note.url}`)).status).toBe(404)
  // Sent without a token: the signature in the address is enough.
  expect((await ask('', `GET ${file.download_url}`)).body).toBe('<script>')
  // Replaces the first digit of `exp`, for example `exp=17` with `exp=97`. The signature no longer
  // fits, so nobody can extend an address by editing it.
  expect((await ask('', `GET ${file.download_url.replace(/exp=\d/, 'exp=9')}`)).status).toBe(403)
  // Uses `fetch` because `ask` doesn't return headers. The `sandbox` directive limits what an
  // uploaded HTML page can do in a browser.
  expect((await fetch(file.download_url)).headers.get('content-security-policy')).toContain('sandbox')
})

it('shows an uploaded avatar to browsers, which load it without a session', async () => {
  const form = new FormData()
  form.append('file', new File(['a face'], 'face.webp', { type: 'image/webp' }))
  // Unlike the uploads in the previous test, this form names no issue and no chat, and its plain
  // `url` opens without a token.
  const { body: avatar } = await ask('mira', 'POST /api/upload-file', form)
  expect((await ask('', `GET ${avatar.url}`)).body).toBe('a face')
})

it('gives agents only the work of people whom they are open to', async () => {
  const agent = async (name: string, access: object) =>
    (await ask('mira', 'POST /api/agents', { name, ...access })).body.id as string
  // Mira creates both agents. This one is open to her alone, the next one to the whole workspace.
  const personal = await agent('Personal', { permission_mode: 'private' })
  const shared = await agent('Shared', {
    permission_mode: 'public_to',
    invocation_targets: [{ target_type: 'workspace' }],
  })
  const { body: issue } = await ask('mira', 'POST /api/issues', { title: 'Tidy up' })
  const assign = (who: string, assignee_id: string) =>
    ask(who, `PATCH /api/issues/${issue.id}`, { assignee_type: 'agent', assignee_id })
  // Returns what became of the mention. The comment itself is accepted even if the agent is
  // blocked, so the refusal is in the body and not in the status.
  const mention = async (id: string) =>
    (await ask('tom', `POST /api/issues/${issue.id}/comments`, { content: `[@it](mention://agent/${id}) please` })).body
      .trigger_outcomes

  // Assigning, chatting and mentioning are three ways to give an agent work, and each has to
  // refuse Tom.
  expect(await assign('tom', personal)).toMatchObject({ status: 403, body: { code: 'invocation_not_allowed' } })
  expect((await ask('tom', 'POST /api/chat/sessions', { agent_id: personal })).status).toBe(403)
  expect(await mention(personal)).toMatchObject([{ status: 'blocked', reason_code: 'invocation_not_allowed' }])
  expect(await mention(shared)).toMatchObject([{ status: 'queued' }])
  expect((await assign('tom', shared)).status).toBe(200)
  expect((await assign('mira', personal)).status).toBe(200)
  const stop = (who: string) => ask(who, `POST /api/agents/${shared}/tasks/cancel`)
  expect((await stop('tom')).status).toBe(403)
  // Shared has been mentioned and assigned by now, and the issue has then moved to Personal.
  // Exactly one task of Shared is left to cancel. Tom could give it work but can't stop its tasks.
  expect((await stop('mira')).body).toEqual({ cancelled: 1 })
})

it('lets only the owner change who may use an agent, and keeps its gateway token to itself', async () => {
  const { body: agent } = await ask('eve', 'POST /api/agents', {
    name: 'Keeper',
    permission_mode: 'private',
    runtime_config: { mode: 'gateway', gateway: { host: 'one', token: 'secret' } },
  })
  // The response replaces the token with `***`, even for Eve, who has just sent it.
  expect(agent).toMatchObject({ visibility: 'private', runtime_config: { gateway: { token: '***' } } })
  const change = (who: string, body: object) => ask(who, `PATCH /api/agents/${agent.id}`, body)
  // Mira may edit the description of Eve's agent, as the next request shows, but not who may use
  // it.
  expect((await change('mira', { permission_mode: 'public_to' })).status).toBe(403)
  expect((await change('mira', { description: 'Keeps things' })).status).toBe(200)
  // Eve may change this field, so the 400 is about the value 51.
  expect((await change('eve', { max_concurrent_tasks: 51 })).status).toBe(400)
  // A client that edits the settings sends back the mask that it received. The new host must be
  // saved without `***` replacing the real token.
  await change('eve', { runtime_config: { mode: 'gateway', gateway: { host: 'two', token: '***' } } })
  // Reads the store, because the API would show the mask in either case.
  const stored = agents.find(server.store, agent.id)
  expect(stored?.runtime_config).toMatchObject({ gateway: { host: 'two', token: 'secret' } })
})

it('gives a new agent no skill of another workspace', async () => {
  const { store } = server
  const owner_id = people.get('eve')?.id ?? ''
  const other = createWorkspace({ store }, { name: 'Other', slug: 'other', issue_prefix: 'OTH' }, owner_id)
  const texts = { name: 'Recipe', description: 'Secret', content: '', files: [] }
  // The skill belongs to a workspace of Eve's, while Mira creates the agent in Larkfield.
  const { id } = insert({ store }, skills, { ...texts, workspace_id: other.id, owner_id, version: 1 })
  const { body: agent } = await ask('mira', 'POST /api/agents', { name: 'Curious', skill_ids: [id] })
  // The request succeeds and the foreign skill is left out.
  expect(agent).toMatchObject({ name: 'Curious', skills: [] })
})

it('lets the creator and admins change a squad, and a member keeps its place when its role changes', async () => {
  const { body: lead } = await ask('eve', 'POST /api/agents', { name: 'Lead' })
  const { body: hand } = await ask('eve', 'POST /api/agents', { name: 'Hand' })
  const { body: squad } = await ask('eve', 'POST /api/squads', { name: 'Pair', leader_id: lead.id })
  // Adding an agent that is already in the squad changes its role, which the second request of
  // Mira's below relies on.
  const add = (who: string, member_id: string, role?: string) =>
    ask(who, `POST /api/squads/${squad.id}/members`, { member_type: 'agent', member_id, role })
  // Tom is a member of the workspace but neither created the squad nor is an admin.
  expect((await add('tom', hand.id)).status).toBe(403)
  await add('eve', hand.id)
  await add('mira', lead.id, 'Plans')
  const { body } = await ask('tom', `GET /api/squads/${squad.id}`)
  // The lead was saved again after the hand was added and still comes first. The array must match
  // in order and length, so a second entry for the lead would fail too.
  expect(body).toMatchObject({
    creator_id: people.get('eve')?.id,
    handoff_mode: 'leader',
    members: [{ member_id: lead.id, role: 'Plans' }, { member_id: hand.id }],
  })
  expect((await ask('tom', `GET /api/squads/${squad.id}/briefs`)).status).toBe(403)
  // Tom's id is that of a person, and Eve may change the squad, so the 400 is about the leader.
  expect((await ask('eve', `PATCH /api/squads/${squad.id}`, { leader_id: people.get('tom')?.id })).status).toBe(400)
})

it('lets only people who manage a squad read and edit the briefs of its agents', async () => {
  const { body: lead } = await ask('eve', 'POST /api/agents', { name: 'Guide' })
  const { body: squad } = await ask('eve', 'POST /api/squads', { name: 'Guides', leader_id: lead.id })
  const save = (who: string, agentId: string) =>
    ask(who, `PUT /api/squads/${squad.id}/briefs/${agentId}`, { brief: 'Ask Tom first.' })
  expect((await save('tom', lead.id)).status).toBe(403)
  // Eve manages the squad, so here the 404 means that it has no such agent.
  expect((await save('eve', 'somebody')).status).toBe(404)
  // Compared with `toEqual`, so the response must have exactly these fields. The squad consists of
  // its leader, which makes this the only brief.
  const brief = { member_id: lead.id, is_leader: true, brief: 'Ask Tom first.' }
  expect((await save('eve', lead.id)).body).toEqual(brief)
  expect((await ask('mira', `GET /api/squads/${squad.id}/briefs`)).body).toEqual({ briefs: [brief] })
  // Tom can read the squad, but the field with the briefs must be missing.
  expect((await ask('tom', `GET /api/squads/${squad.id}`)).body).not.toHaveProperty('briefs')
})

it('lets guests see exactly the projects that have them as members', async () => {
  const { store } = server
  const { id } = insert({ store }, users, { name: 'gil', email: 'gil@larkfield.example' })
  people.set('gil', { id, token: startSession(store, id).token })
  const create = async (title: string) => (await ask('mira', 'POST /api/projects', { title })).body.id as string
  const [shop, app] = [await create('Shop'), await create('App')]
  await ask('mira', 'POST /api/workspaces/:workspace/members', {
    email: 'gil@larkfield.example',
    role: 'guest',
    project_ids: [shop],
  })
  const [invitation] = (await ask('gil', 'GET /api/invitations')).body
  await ask('gil', `POST /api/invitations/${invitation.id}/accept`)

  // Compares three views of the same fact: the projects that Gil sees, the projects in his
  // membership, and the members of each project. Without arguments it expects none. Returns the id
  // of his membership.
  const expectProjects = async (...ids: string[]) => {
    const seen = (await ask('gil', 'GET /api/projects')).body.projects as { id: string }[]
    expect(seen.map((project) => project.id).toSorted()).toEqual(ids.toSorted())
    const members = (await ask('mira', 'GET /api/workspaces/:workspace/members')).body
    const gil = members.find((member: { user_id: string }) => member.user_id === id)
    expect(gil.project_ids.toSorted()).toEqual(ids.toSorted())
    for (const project of [shop, app]) {
      const listed = (await ask('mira', `GET /api/projects/${project}/members`)).body.members as { user_id: string }[]
      expect(listed.some(({ user_id }) => user_id === id)).toBe(ids.includes(project))
    }
    return gil.id as string
  }
  const memberId = await expectProjects(shop)
  // The new list of members names only Mira, so it removes Gil from the project.
  await ask('mira', `PATCH /api/projects/${shop}`, { visibility: 'private', member_ids: [people.get('mira')?.id] })
  await expectProjects()
  await ask('mira', `POST /api/projects/${shop}/members`, { user_ids: [id] })
  await expectProjects(shop)
  // Replaces the whole list of Gil's projects. This route takes the membership id, while the
  // `DELETE` below takes his user id.
  await ask('mira', `PUT /api/workspaces/:workspace/members/${memberId}/projects`, { project_ids: [shop, app] })
  await expectProjects(shop, app)
  await ask('mira', `DELETE /api/projects/${shop}/members/${id}`)
  await expectProjects(app)
})

it('shows a private issue neither as an original nor as the source of another issue', async () => {
  const { body: project } = await ask('mira', 'POST /api/projects', { title: 'Quiet', visibility: 'private' })
  const { body: secret } = await ask('mira', 'POST /api/issues', { title: 'Secret plan', project_id: project.id })
  const { body: comment } = await ask('mira', `POST /api/issues/${secret.id}/comments`, { content: 'Tell nobody' })
  const { capture_token } = (await ask('mira', `GET /api/comments/${comment.id}/sub-issue-preview`)).body
  // The new issue is in no project, so everyone in the workspace can see it, while the comment
  // that it comes from is in a private one.
  const { body: open } = await ask('mira', `POST /api/comments/${comment.id}/sub-issues`, {
    mode: 'manual',
    capture_token,
    issue: { title: 'Open', project_id: null },
  })
  // Adds a second link to the secret issue, this time as the original of a duplicate.
  await ask('mira', `PATCH /api/issues/${open.id}`, { duplicate_of_issue_id: secret.id })
  // Turns both responses into one text, so that a leak in any field is found.
  const read = async (who: string) =>
    JSON.stringify([
      await ask(who, `GET /api/issues/${open.id}`),
      await ask(who, `GET /api/issues/${open.id}/duplicates`),
    ])
  // Mira sees the private texts four times, which proves that these responses contain them for
  // people with access.
  expect((await read('mira')).match(/Secret plan|Tell nobody/g)).toHaveLength(4)
  // Without this, an error response would pass the next check as well.
  expect(await read('eve')).toContain('"title":"Open"')
  expect(await read('eve')).not.toMatch(/Secret plan|Tell nobody/)
})
