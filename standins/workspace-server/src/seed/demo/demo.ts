/*
 * Builds the whole demonstration in an empty store: the accounts, the main workspace with its
 * story, and a small second one. The steps hand on what they create, from accounts to cast to
 * shelves, and later steps look up issues that the story has made. All of it runs under a clock
 * set 80 days back, which steps override for their own moments, while the real now is passed along
 * to date things relative to today. Inboxes are tidied near the end, once most of the activity has
 * been written.
 */
import type { Call } from '../../engine/call.ts'
import { memberships } from '../../engine/people.ts'
import type { Store } from '../../engine/store.ts'
import { insert } from '../../engine/write.ts'
import { createWorkspace } from '../../families/workspaces.ts'
import { createComment } from '../../issues/edit-comments.ts'
import { createIssue } from '../../issues/edit.ts'
import { createAccounts, gatherCast } from './cast.ts'
import { now as todaysWork } from './now.ts'
import { older } from './older.ts'
import { past } from './past.ts'
import { club } from './club.ts'
import { addAgentSettings } from './agent-settings.ts'
import { fillSidebar } from './beside-issue.ts'
import { addCatalogHistory } from './catalog-history.ts'
import { addChannels } from './channels.ts'
import { addChats } from './chats.ts'
import { addConnectedApps } from './connected-apps.ts'
import { addConversations } from './conversations.ts'
import { addDocuments } from './documents.ts'
import { addExhibition } from './exhibition.ts'
import { inviteElsewhere } from './invitations.ts'
import { addKnowHow } from './know-how.ts'
import { addMachines } from './machines.ts'
import { addMoreChats } from './more-chats.ts'
import { addSettings } from './settings.ts'
import { addStandingWork } from './standing-work.ts'
import { addFolders, addPullRequests, addWorkflow } from './extras.ts'
import { addPlugins } from './plugins.ts'
import { addSourceControl } from './source-control.ts'
import { addNotifications } from './notifications.ts'
import { addProjectDetails } from './project-details.ts'
import type { PersonKey } from './people.ts'
import { addQuickActions, pinThings } from './quick-access.ts'
import { putUpShelves } from './shelves.ts'
import { tellStory } from './story.ts'
import { addRunHistory } from './run-history.ts'
import { addUsageHistory } from './usage-history.ts'
import { saveViews } from './views.ts'
import { addWakeups } from './wakeups.ts'

const day = 86_400_000

/**
 * Runs the steps in a fixed order. The accounts and the workspace come before the cast, the cast
 * before the shelves, and the story before anything that refers to an issue by number.
 */
export function seedDemo(store: Store, now: Date): void {
  const beginning = new Date(now.getTime() - 80 * day).toISOString()
  const story = [...older, ...past, ...todaysWork]
  // Whatever a step writes without setting its own time is dated to this beginning, such as the
  // workspace itself.
  store.during({ now: () => beginning }, () => {
    const accounts = createAccounts(store)
    const mira = accounts.get('mira') ?? ''
    const workspace = createWorkspace({ store }, { name: 'Larkfield', slug: 'larkfield', issue_prefix: 'LRK' }, mira)
    const cast = gatherCast(store, workspace, accounts)
    const call = cast.as('mira')
    const shelves = putUpShelves(call, cast, now.toISOString())
    // Issue numbers don't start at 1, because the team has used the workspace for longer than the demonstration shows.
    store.db.run('INSERT INTO counters (name, value) VALUES (?, ?)', [
      `issues:${workspace.id}`,
      Math.min(...story.map(({ number }) => number)) - 1,
    ])
    // Must follow the counter above, which is set to one below the lowest number in the story. An
    // empty story would make that Infinity.
    tellStory(store, story, cast, shelves, now)
    saveViews(cast, shelves)
    addPullRequests(call)
    addSourceControl(cast)
    addPlugins(cast, now)
    addWorkflow(call, cast, shelves)
    addProjectDetails(call, cast, shelves, now)
    addQuickActions(call, cast)
    addCatalogHistory(call, cast)
    pinThings(call, shelves)
    addFolders(call, shelves)
    addKnowHow(cast, now)
    addDocuments(cast, now)
    addChats(cast, now)
    addStandingWork(cast, shelves, now)
    addWakeups(cast, now)
    addRunHistory(cast, now)
    addSettings(cast, now)
    addExhibition(cast, now)
    addConversations(cast, shelves, now)
    seedClub(store, accounts, now)
    addUsageHistory(cast, now)
    addMachines(cast, now)
    fillSidebar(cast, now)
    addMoreChats(cast, now)
    addAgentSettings(cast)
    addConnectedApps(cast, now)
    addChannels(cast, now)
    // Comes after the steps that may leave notifications behind, but before addNotifications, so
    // what that step adds keeps the state it was given.
    tidyInboxes(store, now)
    addNotifications(cast, now)
    // Runs after seedClub, so Mira's membership in the club is already stored when her memberships
    // are listed.
    for (const membership of memberships.list(store, { ownerId: mira }))
      memberships.update(store, { ...membership, asked_auto_archive: true }, membership)
    inviteElsewhere(store, mira, now)
  })
}

/**
 * Marks notifications as read if the user has answered them or they are older than an hour, and archives those
 * older than a week.
 */
function tidyInboxes(store: Store, now: Date) {
  // Gives the limit as an ISO string. The comparisons below work on text, which matches the order
  // of time because these strings have a fixed width and are in UTC.
  const ago = (days: number) => new Date(now.getTime() - days * day).toISOString()
  // 1.1 / 24 of a day is 66 minutes. The statements name no workspace, so they cover the inboxes
  // of the club too.
  store.db.run('UPDATE inbox SET read = 1 WHERE created_at < ?', [ago(1.1 / 24)])
  store.db.run(
    `UPDATE inbox SET read = 1 WHERE EXISTS (SELECT 1 FROM comments
     WHERE comments.issue_id = inbox.issue_id AND author_id = user_id AND comments.created_at >= inbox.created_at)`,
  )
  // The archive time is copied from the creation time, so old entries do not all look as if they
  // had been archived at the moment of seeding.
  store.db.run('UPDATE inbox SET archived_at = created_at WHERE created_at < ?', [ago(7)])
  // Unread marks on issues last for half a day; older ones are deleted rather than changed.
  store.db.run('DELETE FROM issue_unread WHERE created_at < ?', [ago(0.5)])
}

/** Adds a second workspace with little activity, in which some people have other roles. */
function seedClub(store: Store, accounts: Map<PersonKey, string>, now: Date) {
  const [owner = '', mira = ''] = [accounts.get('ingrid'), accounts.get('mira')]
  const workspace = createWorkspace({ store }, { name: 'Rowing Club', slug: 'rowing-club', issue_prefix: 'ROW' }, owner)
  // Mira has to be added by hand, because the workspace is created in Ingrid's name. This comes
  // before the loop, in which Mira creates issues herself.
  insert({ store }, memberships, { workspace_id: workspace.id, owner_id: mira, role: 'member' })
  // Builds a call for either of the two people without a cast, which exists only for the main
  // workspace. Anyone but the owner acts as a plain member.
  const as = (userId: string): Call => ({
    store,
    workspace,
    role: userId === owner ? 'owner' : 'member',
    actor: { type: 'member', id: userId },
    userId,
  })
  for (const [index, { title, text, status, comment }] of club.entries()) {
    // The eight entries are 1.7 days apart: the first is 8 * 1.7 = 13.6 days old and the last 1.7.
    const time = new Date(now.getTime() - (club.length - index) * 1.7 * day)
    store.during({ now: () => time.toISOString() }, () => {
      // Mira gets every third issue, while the creators alternate. At index 0 Ingrid creates an
      // issue for Mira, at index 1 it is the other way round, and at index 2 Ingrid keeps her own.
      const assignee = index % 3 === 0 ? mira : owner
      const issue = createIssue(as(index % 2 === 0 ? owner : mira), {
        title,
        status,
        ...(text && { description: text }),
        assignee_type: 'member',
        assignee_id: assignee,
      })
      // The comment comes from the assignee and is written under the same clock as the issue.
      if (comment) createComment(as(assignee), issue.id, { content: comment })
    })
  }
}
