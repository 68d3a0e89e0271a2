/*
 * Answers the requests for a workspace's documents, their folders, versions and comments, and the
 * task runs started from a document. Handlers read the body with readFields, look the record up
 * within the call, then write through change or remove, which also carry the events to announce.
 * Folders form a tree through parent_id, and a document hangs from its folder by the same field.
 * Deletions that touch several records run inside one store commit. The finished route list is
 * passed through unlessOff, so a single switch in the store governs all of it.
 */
import {
  commentsOf,
  discussionNews,
  docComments,
  say,
  showDocComment,
  type StoredDocComment,
} from '../docs/discussions.ts'
import {
  createDoc,
  createFolder,
  docFolders,
  type DocInput,
  docNews,
  docs,
  docVersions,
  mayDelete,
  showDoc,
  showFolder,
  showSummary,
  type StoredDoc,
  type StoredFolder,
  updateDoc,
} from '../docs/docs.ts'
import { liveTicket } from '../docs/live-ticket.ts'
import { adoptText, saveLiveText } from '../docs/shared-texts.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { anything, longText, number, optional, readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers, type Route } from '../engine/routes.ts'
import { change, remove } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { openStates, toTask } from '../runs/task.ts'

/**
 * No id is passed, unlike in folderIn, so the document is the one that the request itself names.
 */
const doc = (call: WorkspaceCall): StoredDoc => findHere(call, docs)

/** Returns the id of the requested folder, or undefined for the top level. */
function folderIn(call: WorkspaceCall, key: string): string | undefined {
  // The key differs by request: documents send folder_id, folders send parent_id. A given id is
  // looked up, so that a record is not hung from a folder that cannot be found.
  const id = readFields({ [key]: optional(text(1)) }, call.body, true)[key] as string | undefined
  return id && findHere(call, docFolders, id).id
}

/**
 * Moves a folder below another one, or to the top level if the body names no parent.
 */
function moveFolder(call: WorkspaceCall) {
  const held = findHere(call, docFolders)
  const target = folderIn(call, 'parent_id')
  // Walks from the target up to the top and refuses if the moved folder turns up on the way. If A
  // holds B, moving A into B visits B, then A, and stops there. Moving a folder into itself is
  // caught in the first step, and a move to the top level skips the loop.
  for (let above = target; above; above = docFolders.find(call.store, above)?.parent_id)
    if (above === held.id) refuse(422, 'A folder cannot lie in itself.', { code: 'folder_cycle' })
  return showFolder(
    change<StoredFolder>(call, docFolders, held.id, {
      fields: () => ({ parent_id: target }),
      announce: folderNews,
    }),
  )
}
/**
 * One event type serves moving, renaming and deleting a folder. It carries only the id, so a
 * receiver has to load the folders again to learn what changed.
 */
const folderNews = ({ id }: StoredFolder) => [{ type: 'doc_folder:changed', payload: { folder_id: id } }]

/** Moves the contents of a deleted folder to its parent, so that no documents are lost. */
function deleteFolder(call: WorkspaceCall) {
  // The permission check comes with the removal, after the contents have moved, so all steps
  // belong in one commit.
  const { store } = call
  store.commit(() => {
    const folder = findHere(call, docFolders)
    // For a folder B inside A, the contents of B go to A. If B lies at the top level, parent_id is
    // undefined and they go there too.
    const up = { parent_id: folder.parent_id }
    for (const held of docs.list(store, { parentId: folder.id }))
      change(call, docs, held.id, { fields: () => up as Partial<StoredDoc> })
    for (const held of docFolders.list(store, { parentId: folder.id }))
      change(call, docFolders, held.id, { fields: () => up as Partial<StoredFolder> })
    remove(call, docFolders, folder.id, { may: (held) => mayDelete(call, held), announce: folderNews })
  })
}

/**
 * Only the right to delete the document is checked. What belongs to it goes along, whoever wrote
 * it.
 */
function deleteDoc(call: WorkspaceCall) {
  const { store } = call
  store.commit(() => {
    const held = doc(call)
    remove(call, docs, held.id, {
      may: (stored) => mayDelete(call, stored),
      announce: () => [{ type: 'doc:deleted', payload: { doc_id: held.id } }],
    })
    // These kinds hang directly from the document by parent_id, so one statement clears them.
    // Comments are not among them and are removed one by one below.
    store.db.run(`DELETE FROM records WHERE parent_id = ? AND kind IN ('doc_version', 'doc_text', 'doc_shared_text')`, [
      held.id,
    ])
    for (const comment of commentsOf(call, held.id)) docComments.remove(store, comment)
  })
}

/**
 * Characters of context on each side of a match in a search snippet.
 */
const around = 60

function search(call: WorkspaceCall) {
  const { store, workspace, query } = call
  // Splits on any run of whitespace and drops empty parts, so a missing or blank query gives no
  // words.
  const words = (query.get('q') ?? '').toLowerCase().split(/\s+/).filter(Boolean)
  // A document matches if every word occurs somewhere in its title or content. The line break
  // between the two keeps a word from matching across their border, as no word contains
  // whitespace.
  const matching = docs
    .list(store, { workspaceId: workspace.id })
    .filter(({ title, content }) => words.every((word) => `${title}\n${content}`.toLowerCase().includes(word)))
    .toSorted((one, other) => {
      // One word in the title is enough to rank a document above those that match in the content
      // alone.
      const inTitle = (held: StoredDoc) => words.some((word) => held.title.toLowerCase().includes(word))
      // The first difference is 1, 0 or -1. With 0, both are in the same group and the later
      // updated_at comes first.
      return Number(inTitle(other)) - Number(inTitle(one)) || (one.updated_at < other.updated_at ? 1 : -1)
    })
  // A missing or unreadable number falls back to 0 here and to 20 for the limit.
  const offset = Number(query.get('offset')) || 0
  // Without words, the filter above lets every document through, so an empty query has to be
  // answered with an empty page here.
  const page = words.length > 0 ? matching.slice(offset, offset + (Number(query.get('limit')) || 20)) : []
  return {
    docs: page.map((held) => {
      // The snippet follows the first word only. If that word occurs just in the title, the index
      // is -1 and matched_snippet is left out.
      const at = held.content.toLowerCase().indexOf(words[0] ?? '')
      // A match at 100 gives characters 40 to 160. One at 10 would start at -50, which slice
      // counts from the end, so the start is held at 0.
      const snippet = held.content.slice(Math.max(0, at - around), at + around).replaceAll(/\s+/g, ' ')
      return { ...showSummary(held), ...(at >= 0 && { matched_snippet: snippet }) }
    }),
  }
}

/**
 * Serves both directions. Reopening sets all three fields to undefined, so that no trace of who
 * resolved the comment, or when, remains on an open one.
 */
const resolve = (call: WorkspaceCall, resolved: boolean) =>
  showDocComment(
    change<StoredDocComment>(call, docComments, findHere(call, docComments).id, {
      fields: () => ({
        resolved_at: resolved ? call.store.now() : undefined,
        resolved_by_type: resolved ? call.actor.type : undefined,
        resolved_by_id: resolved ? call.actor.id : undefined,
      }),
      announce: discussionNews,
    }),
  )

function deleteMessage(call: WorkspaceCall) {
  const { store, userId } = call
  store.commit(() => {
    const held = findHere(call, docComments)
    // The type has to match as well as the id, since a comment can also come from an author that
    // is not a member.
    const isOwn = held.author_type === 'member' && held.author_id === userId
    remove(call, docComments, held.id, { may: () => isOwn || atLeast(call, 'admin'), announce: discussionNews })
    // Answers go with the comment they belong to, without a check of who wrote them.
    for (const answer of docComments.list(store, { parentId: held.id })) docComments.remove(store, answer)
  })
}

/** Rejects the request if documents are disabled. */
const unlessOff = ({ answer, ...route }: Route): Route => ({
  ...route,
  // The switch is read on each request, so turning documents on or off takes effect without
  // building the routes again.
  answer: (call) =>
    call.store.offersDocs
      ? answer(call)
      : refuse(403, 'Documents are switched off on this server.', { code: 'docs_disabled' }),
})

export const docRoutes = [
  forMembers('GET /api/docs/tree', ({ store, workspace }) => ({
    docs: docs.list(store, { workspaceId: workspace.id }).map((held) => showSummary(held)),
    folders: docFolders.list(store, { workspaceId: workspace.id }).map((held) => showFolder(held)),
  })),
  forMembers('GET /api/docs/search', search),
  forMembers('GET /api/docs/:id', (call) => showDoc(doc(call))),
  forMembers('POST /api/docs', (call) => {
    const { title } = readFields({ title: text(0, 300) }, call.body, true) as { title: string }
    const folder_id = folderIn(call, 'folder_id')
    return showDoc(createDoc(call, { title, ...(folder_id && { folder_id }) }))
  }),
  forMembers('PATCH /api/docs/:id', (call) => {
    // Every part of the document is optional, but base_revision is required.
    const fields = {
      base_revision: number,
      title: optional(text(0, 300)),
      content: optional(longText),
      action: optional(text(1)),
      action_ref: anything,
    }
    // action_ref is not optional, so null stands in when the body lacks it. The body is spread
    // last and wins if it has one.
    const input = readFields(fields, { action_ref: null, ...call.body }, true) as unknown as DocInput
    const { id } = doc(call)
    // First save the edits of other users that are still pending, so that this save is merged with them.
    saveLiveText(call.store, id)
    // Read again, because saving the live text may just have changed the stored document. The
    // first read only served to find the id.
    const held = doc(call)
    const next = updateDoc(call, held, input)
    // A save that changes only the title leaves the shared text alone.
    if (next.content !== held.content) adoptText(call.store, id)
    return showDoc(next)
  }),
  forMembers('POST /api/docs/:id/move', (call) => {
    const parent_id = folderIn(call, 'folder_id')
    return showSummary(
      change<StoredDoc>(call, docs, doc(call).id, {
        // Writes the stored time back, so that a move does not count as an edit and lift the
        // document in the search order.
        fields: (held) => ({ parent_id, updated_at: held.updated_at }),
        announce: (held) => [{ type: 'doc:moved', payload: { doc_id: held.id } }, ...docNews(held)],
      }),
    )
  }),
  forMembers('DELETE /api/docs/:id', deleteDoc),
  forMembers('GET /api/docs/:id/versions', (call) =>
    docVersions
      .list(call.store, { parentId: doc(call).id })
      .toReversed()
      .map((version) => without(version, 'content', 'parent_id')),
  ),
  forMembers('GET /api/docs/:id/versions/:number', (call) => {
    // A parameter that is not a number becomes NaN, which equals no version number, and so ends as
    // a missing version.
    const wanted = Number(call.params['number'])
    const version = docVersions.list(call.store, { parentId: doc(call).id }).find(({ number: held }) => held === wanted)
    return version ?? gone('version')
  }),
  forMembers('POST /api/docs/:id/collab-ticket', (call) => liveTicket(call, doc(call).id)),

  forMembers('GET /api/docs/:id/comments', (call) => commentsOf(call, doc(call).id).map((one) => showDocComment(one))),
  forMembers('POST /api/docs/:id/comments', (call) => {
    const fields = {
      content: text(1),
      parent_id: optional(text(1)),
      anchor_quote: optional(text()),
      anchor_prefix: optional(text()),
      anchor_suffix: optional(text()),
    }
    return showDocComment(say(call, doc(call), readFields(fields, call.body, true) as Parameters<typeof say>[2]))
  }),
  forMembers('POST /api/docs/comments/:id/resolve', (call) => resolve(call, true)),
  forMembers('POST /api/docs/comments/:id/unresolve', (call) => resolve(call, false)),
  forMembers('DELETE /api/docs/comments/:id', deleteMessage),
  forMembers('GET /api/docs/:id/task-runs', (call) =>
    call.store.db
      .all(
        `SELECT * FROM tasks WHERE workspace_id = ? AND issue_id IS NULL AND document ->> 'doc_id' = ? ORDER BY created_at DESC`,
        [call.workspace.id, doc(call).id],
      )
      .map((row) => {
        const task = toTask(row)
        // Depends on the status alone, not on who is asking.
        return { ...task, can_cancel: openStates.includes(task.status) }
      }),
  ),

  forMembers('POST /api/doc-folders', (call) => {
    const { title } = readFields({ title: text(1, 200) }, call.body, true) as { title: string }
    return showFolder(createFolder(call, title, folderIn(call, 'parent_id')))
  }),
  forMembers('PATCH /api/doc-folders/:id', (call) =>
    showFolder(
      change<StoredFolder>(call, docFolders, findHere(call, docFolders).id, {
        fields: () => readFields({ title: text(1, 200) }, call.body, true),
        announce: folderNews,
      }),
    ),
  ),
  forMembers('PATCH /api/doc-folders/:id/parent', moveFolder),
  forMembers('DELETE /api/doc-folders/:id', deleteFolder),
].map(unlessOff)
