/*
 * Runs the live editing of a real server from the outside. Requests create texts and fetch
 * tickets, and Hocuspocus providers then join over websockets with those tickets. Each seat has
 * its own Yjs document, so what one writes can reach another only through the server. What the
 * server answers is kept as a list of events, and texts are compared as Markdown. The tests share
 * one server and its store, so each creates the documents, issues and extra members it needs.
 */
import { HocuspocusProvider, HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { createDocumentCodec } from '@quorvel/views/editor/schema/create-document-codec.ts'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { applyUpdate, Doc, XmlText, type XmlElement } from 'yjs'
import { memberships, users, workspaces } from '../engine/people.ts'
import { endSession, sessionOf, startSession } from '../engine/tokens.ts'
import { insert, remove } from '../engine/write.ts'
import { startServer, type WorkspaceServer } from '../server.ts'
import { epochOf, resetSharedText } from './shared-texts.ts'

let server: WorkspaceServer
beforeAll(async () => void (server = await startServer()))
afterAll(() => server.stop())

/**
 * `document` is the name to join with, and `state` is the shared text as a base64 Yjs update,
 * which the tests read after asking with `state: true`.
 */
interface Ticket {
  token: string
  document: string
  state?: string
}

/**
 * Acts as the server's own user unless another token is given.
 */
async function ask(method: string, path: string, body?: object, token = server.token) {
  const answer = await fetch(server.url + path, {
    method,
    headers: { Authorization: `Bearer ${token}`, 'X-Workspace-Slug': 'larkfield' },
    ...(body && { body: JSON.stringify(body) }),
  })
  // A refused request gives an empty body, so the fields that the cast promises are undefined
  // then. Tests of refusals read `status` instead.
  return { status: answer.status, body: (answer.ok ? await answer.json() : {}) as Saved & Ticket }
}

interface Saved {
  id: string
  revision: number
  content: string
  description?: string
}
/**
 * The content is saved in a second request, so the returned revision is the one that belongs to
 * `content` and can serve as the base of a later save.
 */
async function createDoc(content: string): Promise<Saved> {
  const { body } = await ask('POST', '/api/docs', { title: 'Plan' })
  return (await ask('PATCH', `/api/docs/${body.id}`, { base_revision: body.revision, content })).body
}
const ticketFor = (docId: string, token?: string) =>
  ask('POST', `/api/docs/${docId}/collab-ticket`, { state: true }, token)

/** Adds a user with this role to the workspace. */
function join(role: 'member' | 'guest') {
  // Writes straight into the store of the running server. The address contains a new id, so
  // several people with the same role don't share one.
  const { store } = server
  const workspace = workspaces.list(store).find(({ slug }) => slug === 'larkfield')!
  const { id } = insert({ store }, users, { name: role, email: `${store.newId()}@larkfield.example` })
  const membership = insert({ store }, memberships, { workspace_id: workspace.id, owner_id: id, role })
  // Announcing the removal matters: the server checks its open connections on `member:` news, and
  // would otherwise notice at its next regular check, up to 25 seconds later.
  const leave = () =>
    remove({ store, workspace }, memberships, membership.id, {
      announce: () => [{ type: 'member:removed', payload: { user_id: id } }],
    })
  return { token: startSession(store, id).token, leave }
}

const codec = createDocumentCodec()

/** Connects to a document like a page does. */
function sitDown(name: string, ticket: string, epoch?: string) {
  const socket = new HocuspocusProviderWebsocket({
    url: server.wsUrl.replace('/ws', '/collab'),
    WebSocketPolyfill: WebSocket,
  })
  const document = new Doc()
  // Holds the sync, refusals and close reasons in the order they arrive. `answer` reads the first,
  // while `happens` is also content with an event that came earlier.
  const events: string[] = []
  const provider = new HocuspocusProvider({
    name,
    document,
    websocketProvider: socket,
    token: JSON.stringify({ ticket, epoch }),
    onSynced: () => events.push('synced'),
    onAuthenticationFailed: ({ reason }) => events.push(reason),
    onClose: ({ event }) => events.push(event.reason),
  })
  // A provider that is handed a socket doesn't attach itself, so without this call it would never
  // join.
  provider.attach()
  // Ties each seat to the running test, so `sitDown` must be called inside one. The socket was
  // handed in, so destroying the provider doesn't close it.
  onTestFinished(() => {
    provider.destroy()
    socket.destroy()
  })
  /** Resolves with the server's first event. */
  const answer = () => vi.waitUntil(() => events[0])
  const happens = (event: string) => vi.waitFor(() => expect(events).toContain(event))
  const becomes = (text: string) => vi.waitFor(() => expect(codec.ydocToMarkdown(document)).toBe(text))
  // Appends to the end of a top-level block, counted from 0. If the block doesn't begin with text,
  // nothing is written and no error is thrown.
  const write = (block: number, text: string) => {
    const words = (document.getXmlFragment('default').get(block) as XmlElement).get(0)
    if (words instanceof XmlText) words.insert(words.length, text)
  }
  return { answer, happens, becomes, write }
}

it('carries what each types to the other, stores it, and lays in what is saved as a whole meanwhile', async () => {
  const { id, revision } = await createDoc('One\n\nTwo\n\nThree')
  const tickets = [(await ticketFor(id)).body, (await ticketFor(id, join('member').token)).body] as const
  const seeded = new Doc()
  // The state alone must be enough to build the text, before any connection is made.
  applyUpdate(seeded, Buffer.from(tickets[0].state ?? '', 'base64'))
  expect(codec.ydocToMarkdown(seeded)).toBe('One\n\nTwo\n\nThree')

  const [ada, ben] = [sitDown(id, tickets[0].token), sitDown(id, tickets[1].token)]
  await Promise.all([ada.happens('synced'), ben.happens('synced')])
  ada.write(0, '!')
  ben.write(1, '?')
  await Promise.all([ada.becomes('One!\n\nTwo?\n\nThree'), ben.becomes('One!\n\nTwo?\n\nThree')])

  // Based on the text before anybody had edited it.
  const saved = await ask('PATCH', `/api/docs/${id}`, {
    base_revision: revision,
    content: 'One\n\nTwo\n\nThree, by an agent',
  })
  // The agent changed the third block, and the live edits the first two. All three survive,
  // although the request still contains the old first two.
  expect(saved.body.content).toBe('One!\n\nTwo?\n\nThree, by an agent')
  await Promise.all([ada.becomes(saved.body.content), ben.becomes(saved.body.content)])
})

it('lets nobody write without a ticket of their own for this document', async () => {
  const [one, other] = [await createDoc('One'), await createDoc('Other')]
  expect((await ticketFor(one.id, join('guest').token)).status).toBe(403)
  const { token } = (await ticketFor(one.id)).body
  // The token is a base64url content and a code over it, joined by a dot.
  const [content = '', mac = ''] = token.split('.')
  // Names the other document but keeps the old code, which no longer fits the content.
  const forged = Buffer.from(content, 'base64url').toString().replace(one.id, other.id)
  // In order: a valid ticket used for another document, a changed ticket, a session token in place
  // of a ticket, and no ticket.
  for (const [name, ticket] of [
    [other.id, token],
    [other.id, `${Buffer.from(forged).toString('base64url')}.${mac}`],
    [one.id, server.token],
    [one.id, ''],
  ] as const)
    expect(await sitDown(name, ticket).answer()).toBe('permission-denied')
})

it('shows out who may no longer write, and takes no ticket from a session that has ended', async () => {
  const { id } = await createDoc('One')
  const ben = join('member')
  const seat = sitDown(id, (await ticketFor(id, ben.token)).body.token)
  // The seat must be taken before Ben leaves, or the test would cover joining instead of being
  // shown out.
  await seat.happens('synced')
  ben.leave()
  await seat.happens('reauthenticate')
  expect((await ticketFor(id, ben.token)).status).toBe(403)

  const { body: project } = await ask('POST', '/api/projects', { title: 'Salaries' })
  const { body: issue } = await ask('POST', '/api/issues', { title: 'Raise', project_id: project.id })
  const ticket = await ask('POST', `/api/issues/${issue.id}/collab-ticket`, {}, join('member').token)
  const outsider = sitDown(ticket.body.document, ticket.body.token)
  await outsider.happens('synced')
  // The outsider is still a member of the workspace, but loses the issue along with its project.
  await ask('PATCH', `/api/projects/${project.id}`, { visibility: 'private' })
  await outsider.happens('reauthenticate')

  const eva = join('member')
  // The ticket is fetched while the session is still running, so what gets it refused is the end
  // of the session.
  const { token } = (await ticketFor(id, eva.token)).body
  endSession(server.store, sessionOf(server.store, eva.token)!.id)
  await sitDown(id, token).happens('permission-denied')
})

it('lets members write the description of an issue together, and stores it in the issue', async () => {
  const { body: issue } = await ask('POST', '/api/issues', { title: 'Together', description: 'One' })
  const ticketOf = async (token?: string) =>
    (await ask('POST', `/api/issues/${issue.id}/collab-ticket`, { state: true }, token)).body
  const tickets = [await ticketOf(), await ticketOf(join('member').token)] as const
  // The name comes from the ticket because a description is joined under a prefixed name, not
  // under the bare id of the issue.
  const [ada, ben] = [sitDown(tickets[0].document, tickets[0].token), sitDown(tickets[1].document, tickets[1].token)]
  await Promise.all([ada.happens('synced'), ben.happens('synced')])
  // The trailing space is in the shared text but not in its Markdown, hence the shorter text
  // expected below.
  ada.write(0, ' and two ')
  await ben.becomes('One and two')
  await vi.waitFor(async () =>
    expect((await ask('GET', `/api/issues/${issue.id}`)).body.description).toBe('One and two'),
  )
  // The save must not remove the space, after which Ada goes on.
  ada.write(0, 'more')
  await ben.becomes('One and two more')
  await ask('PATCH', `/api/issues/${issue.id}`, { description: 'By an agent' })
  await Promise.all([ada.becomes('By an agent'), ben.becomes('By an agent')])
})

it('lets a text that became too long only be saved by requests, which are refused, until it is shorter', async () => {
  const { body: issue } = await ask('POST', '/api/issues', { title: 'Log', description: 'Log:' })
  const path = `/api/issues/${issue.id}`
  const ticket = (await ask('POST', `${path}/collab-ticket`)).body
  const ada = sitDown(ticket.document, ticket.token)
  await ada.happens('synced')
  // Small enough for the socket, which takes 64 MiB, but too long to be stored as a description.
  const log = 'x'.repeat(5_000_000)
  ada.write(0, log)
  // Comes from the failed save: it remembers the stored content, `Log:`, and disconnects the
  // writers. Tickets are refused for as long as that content stays the same.
  await ada.happens('reauthenticate')
  expect((await ask('POST', `${path}/collab-ticket`)).status).toBe(422)
  expect((await ask('PATCH', path, { description: `Log:${log}` })).status).toBe(400)
  expect((await ask('GET', path)).body.description).toBe('Log:')
  // Changes the stored content, so it no longer equals the remembered one and the text can be
  // joined again.
  await ask('PATCH', path, { description: 'Log: see the file' })
  const again = (await ask('POST', `${path}/collab-ticket`)).body
  await sitDown(again.document, again.token).becomes('Log: see the file')
})

it('has pages load a text again that was begun anew, instead of merging the two', async () => {
  const { id } = await createDoc('One')
  const { token, state } = (await ticketFor(id)).body
  const seeded = new Doc()
  applyUpdate(seeded, Buffer.from(state ?? '', 'base64'))
  const ada = sitDown(id, token, epochOf(seeded))
  await ada.happens('synced')
  ada.write(0, '!')
  // The edit must be stored before the reset, because the new shared text starts from the stored
  // content.
  await vi.waitFor(async () => expect((await ask('GET', `/api/docs/${id}`)).body.content).toBe('One!'))

  resetSharedText(server.store, id)
  await ada.happens('document-reset')
  // Claims the old epoch with an empty document. The server closes the connection before it
  // handles a message, so the text stays empty.
  const late = sitDown(id, token, epochOf(seeded))
  await late.happens('document-reset')
  await late.becomes('')
  // Without an epoch the client has nothing to clash with, so the same ticket now gets it the new
  // text.
  const again = sitDown(id, token)
  await again.becomes('One!')
})
