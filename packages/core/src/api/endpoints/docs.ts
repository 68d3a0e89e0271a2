/*
 * Turns calls about documents, their versions, folders and discussions into requests, and checks
 * each response against a zod schema before the caller sees it. The schemas describe the
 * snake_case wire fields and then rename them to camelCase, while request bodies are written in
 * snake_case by hand. Invalid lists become empty ones, but an invalid single document, version,
 * folder or comment is an error, so that nobody edits or shows an invented record. The functions
 * keep no state of their own: a caller passes the revision that an edit starts from.
 */
import { z } from 'zod'
import type { ActorRef, ActorType } from '../../types/actor.ts'
import type { Http } from '../http.ts'
import { camelCased } from './camel-case.ts'
import { collabTicket, collabTicketBody, type CollabTicketOptions } from './collab-ticket.ts'
import { listOf, maybe, number, record, text, textOrNull, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail, type Answer } from './shapes.ts'
import { AgentTaskListSchema } from './tasks.ts'

const actorType = word<ActorType>()
const maybeActorType = maybe(actorType.nullable())

/**
 * Shared by the list entry and the full document, which only adds `content`. A field added here
 * appears in both types.
 */
const summaryFields = {
  id: z.string(),
  workspace_id: text,
  /** Null at the top level. */
  folder_id: textOrNull,
  title: text,
  revision: number,
  version_count: number,
  created_by_type: maybeActorType,
  created_by_id: maybe(z.string().nullable()),
  updated_by_type: maybeActorType,
  updated_by_id: maybe(z.string().nullable()),
  created_at: text,
  updated_at: text,
}
/**
 * Kept apart from its transform because `mapSummary` needs the type of the fields before they are
 * renamed.
 */
const DocSummaryWireSchema = record(summaryFields)

/** Documents have camelCase fields, in responses and in realtime events. */
export const mapSummary = camelCased<z.infer<typeof DocSummaryWireSchema>>
export const DocSummarySchema = DocSummaryWireSchema.transform(mapSummary)
export type DocSummary = z.infer<typeof DocSummarySchema>

/**
 * `content` is a strict string: a response without it fails, and can't pass for an empty document
 * that someone then saves.
 */
const DocSchema = record({ ...summaryFields, content: z.string() }).transform(camelCased)
export type Doc = z.infer<typeof DocSchema> & {
  /** The revision of `content`, if events have announced a newer one since. */
  contentRevision?: number
}

export type DocFolder = z.infer<typeof DocFolderSchema>
const DocFolderSchema = record({
  id: z.string(),
  title: text,
  parent_id: textOrNull,
  created_by_type: maybeActorType,
  created_by_id: maybe(z.string().nullable()),
}).transform(camelCased)

/**
 * Both arrays are strict. A single document or folder without a string `id` makes the whole tree
 * invalid, and `listDocTree` then returns an empty one.
 */
const DocTreeSchema = record({ docs: z.array(DocSummarySchema), folders: z.array(DocFolderSchema) })
export type DocTree = z.infer<typeof DocTreeSchema>

export type DocVersion = z.infer<typeof DocVersionSchema>
/**
 * `number` is strict because `getDocVersion` asks for a version by it. Contributors are only
 * checked to be non-null objects, so the fields of an `ActorRef` aren't verified here.
 */
const DocVersionSchema = record({
  /** From 1 to the document's `versionCount`. */
  number: z.number(),
  title: text,
  /** A version without content can't be restored. */
  content: maybe(z.string()),
  contributors: listOf(z.custom<ActorRef>((value) => typeof value === 'object' && value !== null)),
  author_type: maybeActorType,
  author_id: maybe(z.string().nullable()),
  message: maybe(z.string()),
  /** The discussion that the version came from. */
  doc_thread_id: maybe(z.string()),
  doc_thread_quote: maybe(z.string()),
  updated_at: text,
}).transform(camelCased)

/** One message of a discussion. The first one has the quoted passage and the resolved state. */
export type DocComment = z.infer<typeof DocCommentSchema>
/**
 * The id, author, content and creation time must be present. The `nullish` fields accept null or
 * nothing, but a value of a wrong type in one of them still makes the comment invalid.
 */
export const DocCommentSchema = record({
  id: z.string(),
  author_type: actorType,
  author_id: z.string(),
  content: z.string(),
  created_at: z.string(),
  parent_id: z.string().nullish(),
  anchor_quote: z.string().nullish(),
  anchor_prefix: z.string().nullish(),
  anchor_suffix: z.string().nullish(),
  resolved_at: z.string().nullish(),
  resolved_by_type: actorType.nullish(),
  resolved_by_id: z.string().nullish(),
}).transform(camelCased)

/**
 * Unlike `message` below, this throws zod's own error, which lists the invalid fields. Only
 * `createDocComment` uses it.
 */
const strictComment: Answer<DocComment> = (data) => DocCommentSchema.parse(data)

/**
 * For a move, whose response is read without `content`. Reading it with `doc` would fail if the
 * content is absent.
 */
const summary = orFail(DocSummarySchema, 'Malformed document response')
/**
 * The annotation widens the schema's type to `Doc`, so that callers can set `contentRevision`,
 * which no response field declares.
 */
const doc: Answer<Doc> = orFail(DocSchema, 'Malformed document response')
const message = orFail(DocCommentSchema, 'Malformed discussion response')
const folder = orFail(DocFolderSchema, 'Malformed folder response')

/**
 * `baseRevision` is the revision that the edit is based on. If it is outdated, the server refuses or merges the edit.
 */
export type DocUpdate =
  | { baseRevision: number; title?: string; content?: string }
  | { baseRevision: number; action: 'restore'; actionRef: string | number }

/** A reply to a discussion (`parentId`), or the start of one about a passage. */
export interface NewDocComment {
  content: string
  parentId?: string
  anchorQuote?: string
  anchorPrefix?: string
  anchorSuffix?: string
}

/**
 * The quote decides whether there is an anchor. A quote "b" with the prefix "a" gives
 * `anchor_quote` "b", `anchor_prefix` "a" and an empty `anchor_suffix`; a prefix without a quote
 * is dropped.
 */
const anchorOf = ({ anchorQuote, anchorPrefix = '', anchorSuffix = '' }: NewDocComment) =>
  anchorQuote === undefined
    ? {}
    : { anchor_quote: anchorQuote, anchor_prefix: anchorPrefix, anchor_suffix: anchorSuffix }

export function docsEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listDocTree: () => read('GET /api/docs/tree', orElse(DocTreeSchema, { docs: [], folders: [] })),

    getDoc: (id: string) => read('GET /api/docs/:id', doc, { id }),

    // A missing `folderId` leaves the field out of the JSON body, while null is sent as null.
    createDoc: ({ title, folderId }: { title: string; folderId?: string | null }) =>
      create('POST /api/docs', doc, { body: { title, folder_id: folderId } }),

    // Splits off the revision and sends it with either kind of change. `{ baseRevision: 4, action:
    // 'restore', actionRef: 2 }` becomes `{ base_revision: 4, action: 'restore', action_ref: 2 }`.
    updateDoc: (id: string, update: DocUpdate) => {
      const { baseRevision, ...change } = update
      // Only a restore has the key `action`. Title and content have the same names on the wire, so
      // an edit is passed on as it is, and a field that the caller left out isn't sent.
      const body = 'action' in change ? { action: change.action, action_ref: change.actionRef } : change
      return read('PATCH /api/docs/:id', doc, { id, body: { base_revision: baseRevision, ...body } })
    },

    moveDoc: (id: string, folderId: string | null) =>
      read('POST /api/docs/{id}/move', summary, { id, body: { folder_id: folderId } }),

    deleteDoc: (id: string) => send('DELETE /api/docs/:id', { id }),

    listDocVersions: (id: string) => read('GET /api/docs/:id/versions', orElse(z.array(DocVersionSchema), []), { id }),

    getDocVersion: (id: string, versionNumber: number) =>
      read('GET /api/docs/:id/versions/:number', orFail(DocVersionSchema, 'Malformed document version response'), {
        id,
        number: versionNumber,
      }),

    listDocComments: (docId: string) =>
      read('GET /api/docs/:docId/comments', orElse(z.array(DocCommentSchema), []), { docId }),

    // A reply `{ content: 'Yes', parentId: 'c1' }` is sent as `{ content: 'Yes', parent_id: 'c1'
    // }`, without anchor fields. A new discussion has the anchor instead of the parent.
    createDocComment: (docId: string, comment: NewDocComment) =>
      create('POST /api/docs/:docId/comments', strictComment, {
        docId,
        body: { content: comment.content, ...onlySet({ parent_id: comment.parentId }), ...anchorOf(comment) },
      }),

    resolveDocComment: (commentId: string) =>
      read('POST /api/docs/comments/:commentId/resolve', message, { commentId }),

    unresolveDocComment: (commentId: string) =>
      read('POST /api/docs/comments/:commentId/unresolve', message, { commentId }),

    deleteDocComment: (commentId: string) => send('DELETE /api/docs/comments/:commentId', { commentId }),

    /** Runs that discussions of the document started, the newest first. */
    listDocTaskRuns: (docId: string) =>
      read('GET /api/docs/:docId/task-runs', orElse(AgentTaskListSchema, []), { docId }),

    createDocCollabTicket: (id: string, options?: CollabTicketOptions) =>
      read('POST /api/docs/:id/collab-ticket', collabTicket, { id, body: collabTicketBody(options) }),

    createDocFolder: ({ title, parentId }: { title: string; parentId?: string | null }) =>
      create('POST /api/doc-folders', folder, { body: { title, parent_id: parentId } }),

    renameDocFolder: (id: string, title: string) => read('PATCH /api/doc-folders/:id', folder, { id, body: { title } }),

    // Has a path of its own, so a rename never sends a parent and a move never sends a title.
    moveDocFolder: (id: string, parentId: string | null) =>
      read('PATCH /api/doc-folders/:id/parent', folder, { id, body: { parent_id: parentId } }),

    deleteDocFolder: (id: string) => send('DELETE /api/doc-folders/:id', { id }),
  }
}
