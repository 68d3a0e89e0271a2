/*
 * Stores documents, their folders and their history. A save runs through `updateDoc`: it merges
 * the text if it is based on an older revision, picks the version it belongs to, changes the
 * document, and then records the result with `remember`. Two histories are kept side by side:
 * versions, which gather the edits of a sitting, and the texts of recent revisions, which serve as
 * the base for merging. Both are written in the same commit as the document, so they can't drift
 * apart from it.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { atLeast, type Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import { change, insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { agents } from '../families/agents.ts'
import { mergeTexts } from './merge.ts'

interface Authored extends Stored {
  workspace_id: string
  created_by_type: ActorRef['type']
  created_by_id: string
}

export interface StoredDoc extends Authored {
  /** The record's parent is its folder. */
  title: string
  content: string
  /**
   * The number of the version that holds the current text. It moves when a save really changes the
   * title or content.
   */
  version_count: number
  updated_by_type: ActorRef['type']
  updated_by_id: string
}
export const docs = records<StoredDoc>('doc', 'document')

export interface StoredFolder extends Authored {
  title: string
}
export const docFolders = records<StoredFolder>('doc_folder', 'folder')

/** An entry of a document's history. It collects the edits that were made shortly after each other. */
export interface StoredVersion extends Stored {
  parent_id: string
  number: number
  title: string
  content: string
  /**
   * Each actor is listed once, in the order they joined. The first one is also the author.
   */
  contributors: ActorRef[]
  author_type: ActorRef['type']
  author_id: string
  message?: string
  /** Created by live editing. Edits by other people soon after are added to it. */
  together?: boolean
  /** The discussion that an agent was asked in. */
  doc_thread_id?: string
  doc_thread_quote?: string
}
export const docVersions = records<StoredVersion>('doc_version', 'version')

/** Recent revisions, needed to merge edits that are based on them. */
interface PastText extends Stored {
  parent_id: string
  of_revision: number
  content: string
}
const pastTexts = records<PastText>('doc_text')
/**
 * Per document. A save based on a revision older than the kept texts can't be merged and is
 * refused as a conflict.
 */
const keptTexts = 50

/**
 * Clients know the parent as `folder_id`, which is null for a document outside any folder.
 */
export const showDoc = (doc: StoredDoc) => {
  const { parent_id: folder_id = null, ...shown } = doc
  return { ...shown, folder_id }
}
export const showSummary = (doc: StoredDoc) => without(showDoc(doc), 'content')

export const showFolder = ({ id, title, parent_id, created_by_type, created_by_id }: StoredFolder) => ({
  id,
  title,
  parent_id: parent_id ?? null,
  created_by_type,
  created_by_id,
})

const authorOf = ({ actor }: Call) => ({ created_by_type: actor.type, created_by_id: actor.id })

/**
 * Carries the summary without the content, and leaves `version` out if none is given.
 */
export const docNews = (doc: StoredDoc, version?: number) => [
  { type: 'doc:updated', payload: { doc: showSummary(doc), ...(version && { version }) } },
]

export function createDoc(
  call: Call,
  { title = '', content = '', folder_id }: { title?: string; content?: string; folder_id?: string },
): StoredDoc {
  const { store, actor, workspace } = call
  return store.commit(() => {
    const doc = insert<StoredDoc>(
      call,
      docs,
      {
        workspace_id: workspace.id,
        ...(folder_id && { parent_id: folder_id }),
        title,
        content,
        version_count: 1,
        ...authorOf(call),
        updated_by_type: actor.type,
        updated_by_id: actor.id,
      },
      ({ id }) => [{ type: 'doc:created', payload: { doc_id: id } }],
    )
    // Also stores the text of the first revision, without which a save based on it could not be
    // merged later.
    remember(call, doc, 1)
    return doc
  })
}

export const createFolder = (call: Call, title: string, parentId?: string): StoredFolder =>
  insert<StoredFolder>(
    call,
    docFolders,
    { workspace_id: call.workspace.id, title, ...(parentId && { parent_id: parentId }), ...authorOf(call) },
    ({ id }) => [{ type: 'doc_folder:changed', payload: { folder_id: id } }],
  )

/**
 * Counted from the latest edit of a version, not from its start. Saves by one person at 0, 9 and
 * 18 minutes all end up in the same version.
 */
const sitting = 10 * 60 * 1000

/** The number of the version that a save belongs to: the newest one, or a new one. */
function versionFor({ store, actor }: Call, doc: StoredDoc, isRestore: boolean, isTogether: boolean): number {
  const last = docVersions.list(store, { parentId: doc.id }).at(-1)
  // The newest version goes on if the same actor saves again, or if both it and this save come
  // from live editing. A restore never goes on with it, so the text before the restore stays in
  // the history.
  const goesOn =
    last !== undefined &&
    (last.author_id === actor.id || (isTogether && last.together === true)) &&
    Date.parse(store.now()) - Date.parse(last.updated_at) < sitting &&
    !isRestore
  // If the newest version is 3, the save belongs to 3 when it goes on and to 4 otherwise. A
  // document without versions starts at 1.
  return last ? last.number + (goesOn ? 0 : 1) : 1
}

type VersionFacts = Partial<Pick<StoredVersion, 'message' | 'together' | 'doc_thread_id' | 'doc_thread_quote'>>

/**
 * Records a saved document under the given version number, which comes from `versionFor`. Expects
 * `doc` as it is after the save, because its revision labels the text kept for merging. Call it
 * within the commit of that save.
 */
function remember(call: Call, doc: StoredDoc, number: number, about: VersionFacts = {}): void {
  const { store, actor } = call
  const { title, content, id: parent_id } = doc
  const held = docVersions.list(store, { parentId: parent_id }).find((version) => version.number === number)
  const text = { title, content, ...about }
  if (held) {
    const isKnown = held.contributors.some(({ type, id }) => type === actor.type && id === actor.id)
    const contributors = isKnown ? held.contributors : [...held.contributors, actor]
    // Facts missing from `about` keep their held values, so a version once marked `together` stays
    // so when an ordinary save joins it. The new `updated_at` prolongs the sitting.
    docVersions.update(store, { ...held, ...text, contributors, updated_at: store.now() }, held)
  } else
    insert(call, docVersions, {
      parent_id,
      number,
      ...text,
      contributors: [actor],
      author_type: actor.type,
      author_id: actor.id,
    })
  insert(call, pastTexts, { parent_id, of_revision: doc.revision, content })
  const texts = pastTexts.list(store, { parentId: parent_id })
  // Drops the oldest texts beyond the limit: with 51, the first one goes. `Math.max` is needed
  // because a negative end counts from the back: with 30 texts, `slice(0, -20)` would remove 10 of
  // them.
  for (const old of texts.slice(0, Math.max(0, texts.length - keptTexts))) pastTexts.remove(store, old)
}

export interface DocInput {
  base_revision: number
  title?: string
  content?: string
  action?: string
  action_ref?: string | number
}

/** Merges a save that is based on an older revision. Refuses it if both edits changed the same block. */
export function updateDoc(
  call: Call,
  held: StoredDoc,
  { base_revision, action, action_ref, ...input }: DocInput,
  { isTogether = false, thread }: { isTogether?: boolean; thread?: { id: string; quote: string } } = {},
) {
  const { store, actor } = call
  return store.commit(() => {
    // The reference may arrive as a string, so it is converted before it is compared with the
    // version number.
    const restored =
      action === 'restore'
        ? docVersions.list(store, { parentId: held.id }).find(({ number }) => number === Number(action_ref))
        : undefined
    // Also refuses an action other than `restore`, since that finds no version either.
    if (action && !restored) refuse(404, 'This version is no longer there.')
    // A restore takes both title and content from the version and ignores those in the input.
    let { title, content } = restored ?? input
    // Only content is merged. A title sent with an old base simply replaces the current one.
    if (content !== undefined && base_revision !== held.revision) {
      // Takes the newest kept text that isn't newer than the base, as a revision may have no text
      // of its own. With texts for 3 and 5, a base of 4 gives the text of 3.
      const base = pastTexts
        .list(store, { parentId: held.id })
        .findLast(({ of_revision }) => of_revision <= base_revision)?.content
      // A restore replaces the whole text, so it is refused rather than merged if the document has
      // moved on.
      if (restored || base === undefined)
        return refuse(409, 'This document has changed meanwhile.', { code: 'revision_conflict' })
      content = mergeTexts(base, content, held.content)
      if (content === undefined)
        return refuse(409, 'Someone else has changed the same passage.', { code: 'doc_merge_conflict' })
    }
    // Makes the title a single line: ` Q3\n plan ` becomes `Q3 plan`.
    title = title?.replaceAll(/\s+/g, ' ').trim()
    // Has to be settled before the change, as the document and its history must carry the same
    // number.
    const version = versionFor(call, held, restored !== undefined, isTogether)
    const next = change(call, docs, held.id, {
      // Fields that weren't sent stay as they are. Saving an identical text touches neither the
      // version count nor the last editor.
      fields: () => ({
        ...(title !== undefined && { title }),
        ...(content !== undefined && { content }),
        ...((title ?? held.title) !== held.title || (content ?? held.content) !== held.content
          ? { version_count: version, updated_by_type: actor.type, updated_by_id: actor.id }
          : {}),
      }),
      announce: (doc) => docNews(doc, version),
    })
    // A save that left the revision as it was adds nothing to the history.
    if (next.revision !== held.revision)
      remember(call, next, version, {
        ...(restored && { message: `Version ${restored.number} restored` }),
        ...(isTogether && { together: true }),
        ...(thread && { doc_thread_id: thread.id, doc_thread_quote: thread.quote }),
      })
    return next
  })
}

/** Members may delete what they or their agents created, admins everything. */
export const mayDelete = (call: Call, { created_by_type, created_by_id }: Authored): boolean =>
  atLeast(call, 'admin') ||
  (created_by_type === 'member'
    ? created_by_id === call.userId
    : agents.find(call.store, created_by_id)?.owner_id === call.userId)
