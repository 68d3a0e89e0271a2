/*
 * Tests the inbox through the real API client against a server started afresh for each test. There
 * are two clients: me, whose inbox is examined, and ana, whose comments and changes cause the
 * notifications. The tests cover archiving, snoozing, automatic archiving and the notifications
 * for a followed issue.
 */
import { ApiClient } from '@quorvel/core/api/client.ts'
import { EMPTY_INBOX_FILTERS } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { memberships, users } from '../engine/people.ts'
import { startSession } from '../engine/tokens.ts'
import { insert } from '../engine/write.ts'
import { startServer, type WorkspaceServer } from '../server.ts'

let server: WorkspaceServer
let me: ApiClient
let ana: ApiClient
let issueId: string

beforeEach(async () => {
  server = await startServer({ variant: 'small' })
  me = new ApiClient(server.url, { getToken: () => server.token })
  const [workspace] = await me.listWorkspaces()
  // This is state shared by the whole module, not by one client, so afterEach has to clear it.
  setCurrentWorkspace(workspace!.slug, workspace!.id)
  const { id } = insert({ store: server.store }, users, { name: 'Ana', email: 'ana@larkfield.example' })
  // Ana needs a membership besides her user record to act in this workspace, and a session of her
  // own to act as herself.
  insert({ store: server.store }, memberships, { workspace_id: workspace!.id, owner_id: id, role: 'member' })
  const { token } = startSession(server.store, id)
  ana = new ApiClient(server.url, { getToken: () => token })
  issueId = (await me.createIssue({ title: 'Read the inbox' })).id
})
afterEach(async () => {
  setCurrentWorkspace(null, null)
  await server.stop()
})

const say = (text: string) => ana.createComment(issueId, text)
/**
 * Leaves out notifications about other issues, so that the expected lists hold only what the test
 * caused.
 */
const inbox = async () => (await me.listInbox()).filter(({ issue_id }) => issue_id === issueId)
const bodies = async () => (await inbox()).map(({ body }) => body)
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()

it('restores what the last archive took, and nothing from before', async () => {
  await say('one')
  await me.archiveInbox((await inbox())[0]!.id)
  await say('two')
  const [two] = await inbox()
  await me.archiveInbox(two!.id)
  // Brings back only what the second archiving took. The first comment, archived earlier, must
  // stay in the archive, which the last line confirms.
  await me.unarchiveInbox(two!.id)
  expect(await bodies()).toEqual(['two'])
  expect(await me.archiveAllInbox()).toEqual({ count: 1 })
  await me.unarchiveInboxBatch([two!.id])
  expect(await bodies()).toEqual(['two'])
  await me.deleteInbox(two!.id)
  expect(await bodies()).toEqual([])
  expect((await me.listArchivedInboxPage(EMPTY_INBOX_FILTERS)).items.map(({ body }) => body)).toContain('one')
})

it('has new notifications of a snoozed issue sleep with the others, and brings all back as news', async () => {
  await say('one')
  const [one] = await inbox()
  await me.markInboxRead(one!.id)
  await me.snoozeInbox(one!.id, inHours(1))
  // Arrives while the issue sleeps, so it must not show up in the inbox, but count as one update.
  await say('two')
  expect(await bodies()).toEqual([])
  expect(await me.listSnoozedInbox()).toMatchObject([{ issue_id: issueId, updates: 1 }])
  // Snoozing again for longer must not reset that count.
  await me.snoozeInbox(one!.id, inHours(2))
  expect(await me.listSnoozedInbox()).toMatchObject([{ updates: 1 }])
  await me.unsnoozeInbox(one!.id)
  // The first notification had been read before, yet it returns as unread, below the newer one.
  expect((await inbox()).map(({ body, read }) => [body, read])).toEqual([
    ['two', false],
    ['one', false],
  ])
})

it('archives by itself what its reader has dealt with, if they want that', async () => {
  await say('one')
  await me.createComment(issueId, 'I do')
  // By default, commenting oneself archives nothing.
  expect(await bodies()).toEqual(['one'])
  await me.updateNotificationPreferences({ auto_archive_commented: 'on' })
  await me.createComment(issueId, 'I did')
  expect(await bodies()).toEqual([])
  await say('two')
  await me.updateIssue(issueId, { status: 'done' })
  expect(await bodies()).toEqual([])
})

it('tells somebody who only follows an issue no more than they asked for', async () => {
  const other = (await ana.createIssue({ title: 'Somebody else’s' })).id
  await me.subscribeToIssue(other)
  const types = async () => (await me.listInbox()).flatMap(({ issue_id, type }) => (issue_id === other ? type : []))
  await ana.updateIssue(other, { priority: 'high' })
  await ana.updateIssue(other, { status: 'done' })
  // The change of priority before it is missing, as a follower gets only the status by default.
  expect(await types()).toEqual(['status_changed'])
  await me.updateNotificationPreferences({ others_issues: 'all' })
  await ana.updateIssue(other, { priority: 'low' })
  // The wider preference applies from now on: the earlier change of priority is not delivered
  // afterwards.
  expect(await types()).toEqual(['priority_changed', 'status_changed'])
})
