/*
 * Keeps the discussions of a document as flat records, in which a reply points to another message
 * by `parent_id`. `say` does the whole job in one commit: it checks the parent, stores the
 * message, queues runs for mentioned agents and fills the inboxes of the members involved. A
 * refusal on the way therefore leaves no half-sent message.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import { insert } from '../engine/write.ts'
import { without } from '../engine/without.ts'
import { mentionsIn } from '../issues/comment-targets.ts'
import { putIntoInbox } from '../issues/notices.ts'
import { mayStart, queueRun, workerOf } from '../runs/runs.ts'
import type { StoredDoc } from './docs.ts'

/** A discussion's first message, or a reply. */
export interface StoredDocComment extends Stored {
  workspace_id: string
  doc_id: string
  author_type: ActorRef['type']
  author_id: string
  content: string
  anchor_quote?: string
  anchor_prefix?: string
  anchor_suffix?: string
  resolved_at?: string
  resolved_by_type?: ActorRef['type']
  resolved_by_id?: string
}
export const docComments = records<StoredDocComment>('doc_comment', 'message')

export const showDocComment = (comment: StoredDocComment) => without(comment, 'workspace_id', 'doc_id', 'revision')
export const discussionNews = ({ doc_id }: StoredDocComment) => [{ type: 'doc_comment:changed', payload: { doc_id } }]

/**
 * Reads all messages of the workspace and filters them, so the cost grows with the workspace and
 * not with the document.
 */
export const commentsOf = ({ store, workspace }: Call, docId: string): StoredDocComment[] =>
  docComments.list(store, { workspaceId: workspace.id }).filter(({ doc_id }) => doc_id === docId)

/** Adds a message. Starts runs of mentioned agents and notifies the people involved. */
export function say(
  call: Call,
  doc: Pick<StoredDoc, 'id' | 'title' | 'workspace_id'>,
  input: Pick<StoredDocComment, 'content'> & Partial<StoredDocComment>,
): StoredDocComment {
  const { store, actor } = call
  return store.commit(() => {
    // A parent that is gone and one that belongs to another document are refused alike, since
    // neither has this `doc_id`.
    const root = input.parent_id ? docComments.find(store, input.parent_id) : undefined
    if (input.parent_id && root?.doc_id !== doc.id)
      refuse(404, 'This discussion has been deleted.', { code: 'unknown_discussion' })
    // `input` is spread last, so its fields win over the ones set before it.
    const comment = insert<StoredDocComment>(
      call,
      docComments,
      { workspace_id: doc.workspace_id, doc_id: doc.id, author_type: actor.type, author_id: actor.id, ...input },
      discussionNews,
    )
    // The id of the discussion's first message. A reply to A gives A, a reply to B that is itself
    // under A also gives A, and a message without a parent gives its own id.
    const thread = root?.parent_id ?? root?.id ?? comment.id
    const mentions = mentionsIn(comment.content)
    for (const { type, id } of mentions) {
      const worker = workerOf(call, type, id)
      // Messages by agents start no runs here, so agents can't keep setting each other off by
      // mentions.
      if (worker && actor.type === 'member' && mayStart(call, worker.agentId))
        queueRun(call, {
          agentId: worker.agentId,
          source: 'comment',
          doc_id: doc.id,
          doc_thread_id: thread,
          trigger_summary: comment.content,
        })
    }
    const named = mentions.filter(({ type }) => type === 'member').map(({ id }) => id)
    const others = commentsOf(call, doc.id)
      .filter(({ id, parent_id }) => id === thread || parent_id === thread)
      .flatMap(({ author_type, author_id }) => (author_type === 'member' ? author_id : []))
    // The set gives each person one notice. Someone who is both mentioned and part of the
    // discussion gets `doc_mentioned`, and the author gets none.
    for (const userId of new Set([...named, ...others]))
      if (userId !== actor.id)
        putIntoInbox(call, userId, {
          type: named.includes(userId) ? 'doc_mentioned' : 'doc_comment',
          title: doc.title,
          body: comment.content,
          details: { doc_id: doc.id, thread_id: thread },
        })
    return comment
  })
}
