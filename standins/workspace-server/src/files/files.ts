/*
 * Stores uploaded files in the database, describes them to clients and ties them to issues and
 * comments. `insertFile` saves a file without an issue or comment, and `bindFiles` sets those once
 * the text that uses the file is sent. Reads share one column list that leaves out the full
 * contents. `showFile` turns such a row into the client's form, with both lasting and expiring
 * addresses. Binding and removing announce a change of the issue's attachments.
 */
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { Call } from '../engine/call.ts'
import { users } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import type { Store } from '../engine/store.ts'
import { signature } from '../engine/tokens.ts'
import { tell } from '../engine/write.ts'
import type { StoredIssue } from '../issues/issue.ts'
import { pngSize } from './png.ts'

export interface StoredFile {
  id: string
  workspace_id: string
  owner_id: string
  issue_id: string | null
  comment_id: string | null
  chat_session_id: string | null
  filename: string
  content_type: string
  size_bytes: number
  created_at: string
  /** The start of the file, from which the size of an image is read. */
  head: Uint8Array | ArrayBuffer | null
}
/**
 * Only the first 24 bytes are selected, so listing files does not load their contents. That is
 * enough for `pngSize`, which reads the width at byte 16 and the height at byte 20.
 */
const columns =
  'id, workspace_id, owner_id, issue_id, comment_id, chat_session_id, filename, content_type, size_bytes, created_at, substr(bytes, 1, 24) AS head'

export const findFile = (store: Store, id: string): StoredFile | undefined =>
  store.db.get<StoredFile>(`SELECT ${columns} FROM files WHERE id = ?`, [id])

/**
 * A placeholder cannot stand for a column name, so `owner` goes into the SQL text and its type
 * limits it to two columns. The id settles the order of files created at the same time.
 */
export const filesOf = (store: Store, owner: 'issue_id' | 'comment_id', id: string): StoredFile[] =>
  store.db.all<StoredFile>(`SELECT ${columns} FROM files WHERE ${owner} = ? ORDER BY created_at, id`, [id])

export interface NewFile {
  ownerId: string
  workspaceId: string
  chatSessionId?: string | undefined
  filename: string
  contentType: string
  bytes: Uint8Array
}

/**
 * An empty filename or content type gets a general default. The row is read back at the end so
 * that the result includes `head`, which `showFile` needs.
 */
export function insertFile(store: Store, file: NewFile): StoredFile {
  const id = store.newId()
  store.db.run(
    `INSERT INTO files (id, workspace_id, owner_id, chat_session_id, filename, content_type, size_bytes, created_at, bytes)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      id,
      file.workspaceId,
      file.ownerId,
      file.chatSessionId ?? null,
      file.filename || 'file',
      file.contentType || 'application/octet-stream',
      file.bytes.length,
      store.now(),
      file.bytes,
    ],
  )
  return findFile(store, id)!
}

/** Wider images get a smaller version. */
export const thumbnailWidth = 640

/**
 * This address has no signature and no expiry, so it can stay in saved Markdown.
 */
export const stableAddress = (id: string): string => `/api/attachments/${id}/download`

/**
 * In milliseconds, unlike the `expires` argument of `signedAddress`.
 */
const signedAddressLifetime = 60 * 60 * 1000

/** Returns a URL that needs no session. `expires` is in seconds. */
const signedAddress = (store: Store, id: string, expires: number): string =>
  `/api/attachments/${id}/signed-download?exp=${expires}&sig=${signature(store, `${id} ${expires}`)}`

/** Returns a URL that needs no session and never expires. Avatars are stored with it. */
export const publicAddress = (store: Store, id: string): string => signedAddress(store, id, Number.MAX_SAFE_INTEGER)

/** Returns a file with signed URLs that expire, because browsers load images and media without the session's token. */
export function showFile(store: Store, file: StoredFile): FileAttachment {
  const { id, workspace_id, owner_id, comment_id, filename, content_type, size_bytes, created_at } = file
  // Rounded up to whole seconds: a clock at 1,000,500 ms gives 4,600,500 ms and thus 4601.
  const expires = Math.ceil((Date.parse(store.now()) + signedAddressLifetime) / 1000)
  const signed = store.baseUrl + signedAddress(store, id, expires)
  // For a file that is not a PNG, or has no `head`, the size is undefined, and the spreads below
  // add neither dimensions nor a thumbnail. A PNG exactly 640 pixels wide gets dimensions but no
  // thumbnail.
  const size = pngSize(Buffer.from(new Uint8Array(file.head ?? [])))
  return {
    id,
    workspace_id,
    filename,
    content_type,
    size_bytes,
    created_at,
    uploader_type: users.find(store, owner_id) ? 'member' : 'agent',
    uploader_id: owner_id,
    ...(comment_id && { comment_id }),
    url: stableAddress(id),
    download_url: signed,
    markdown_url: stableAddress(id),
    attachment_download_url: `${signed}&attachment=1`,
    ...size,
    ...(size && size.width > thumbnailWidth && { thumbnail_url: `/api/attachments/${id}/thumbnail` }),
  }
}

/** Deletes the files of a comment, except those with these ids. */
export function removeFiles(call: Call, issue: StoredIssue, commentId: string, keptIds: readonly string[] = []): void {
  const { store } = call
  const removed = filesOf(store, 'comment_id', commentId).filter(({ id }) => !keptIds.includes(id))
  // If nothing is removed, no event is sent.
  if (removed.length === 0) return
  for (const { id } of removed) store.db.run('DELETE FROM files WHERE id = ?', [id])
  tell(call, [{ type: 'issue_attachments:changed', payload: { issue_id: issue.id }, projectId: issue.project_id }])
}

/** Links uploaded files to the issue or comment with which they were sent. */
export function bindFiles(call: Call, issue: StoredIssue, fileIds: string[] = [], commentId?: string): void {
  const { store, workspace, userId, actor } = call
  const isOwn = (file: StoredFile) => file.owner_id === userId || file.owner_id === actor.id
  if (fileIds.length === 0) return
  for (const id of fileIds) {
    const file = findFile(store, id)
    // A missing file fails the workspace comparison too, so it gets the same refusal as one from
    // another workspace. Someone else's file is accepted only if it already belongs to this issue.
    if (file?.workspace_id !== workspace.id || (!isOwn(file) && file.issue_id !== issue.id))
      refuse(422, 'This file does not exist any more. Attach it again.', { code: 'unknown_attachment' })
    // Without a comment id, `coalesce` keeps the comment to which the file is already linked.
    store.db.run('UPDATE files SET issue_id = ?, comment_id = coalesce(?, comment_id) WHERE id = ?', [
      issue.id,
      commentId ?? null,
      id,
    ])
  }
  tell(call, [{ type: 'issue_attachments:changed', payload: { issue_id: issue.id }, projectId: issue.project_id }])
}
